/** Called when the user goes back. Dialogs that have to stay open cancel the `cancel` event. */
export const dismissDialog = (dialog: HTMLDialogElement): void => {
  const mayClose = dialog.dispatchEvent(new Event('cancel', { cancelable: true }))
  if (mayClose) dialog.close()
}
