export const switchKnobClasses = (isOn: boolean | undefined): string =>
  `styl1_difo_onoff_crcl ${isOn ? 'action__on_crcl' : 'action__off_crcl'}`
