/** Closes a dialog because the user goes back. A dialog that has to stay open can cancel its `cancel` event. */
export const dismissDialog = (dialog: HTMLDialogElement): void => {
  const mayClose = dialog.dispatchEvent(new Event('cancel', { cancelable: true }))
  if (mayClose) dialog.close()
}
