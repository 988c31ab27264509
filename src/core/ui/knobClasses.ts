/** Returns the CSS classes for the knob of a switch. They move the knob to the side for on or off. */
export const knobClasses = (isOn: boolean | undefined): string =>
  `styl1_difo_onoff_crcl ${isOn ? 'action__on_crcl' : 'action__off_crcl'}`
