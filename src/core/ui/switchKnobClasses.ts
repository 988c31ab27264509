/** Returns the CSS classes that move the knob of a switch to its "on" or "off" side. */
export const switchKnobClasses = (isOn: boolean | undefined): string =>
  `styl1_difo_onoff_crcl ${isOn ? 'action__on_crcl' : 'action__off_crcl'}`
