/** Returns the classes for the knob of a switch. The style sheet moves the knob to its place. */
export const knobClasses = (isOn: boolean | undefined): string =>
  `styl1_difo_onoff_crcl ${isOn ? 'action__on_crcl' : 'action__off_crcl'}`
