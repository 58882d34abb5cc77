/** A plain dialog over the page, with one button that goes on and one that doesn't; answers which was pressed. */
export function showDialog(content: HTMLElement, labels: { done: string; cancel: string }): Promise<boolean> {
  const dialog = document.createElement('dialog')
  dialog.dir = 'auto'
  dialog.style.cssText = 'max-width: 280px; padding: 24px; border: none; border-radius: 24px'
  // The Enter key presses the first button, so that is the one that goes on.
  dialog.innerHTML = `
    <form method="dialog" style="display: grid; gap: 24px; font: 16px/1.5 system-ui">
      <div style="display: flex; flex-direction: row-reverse; gap: 12px">
        <button value="done"></button>
        <button value="" formnovalidate></button>
      </div>
    </form>`
  dialog.querySelector('form')?.prepend(content)
  for (const button of dialog.querySelectorAll('button')) {
    button.textContent = button.value ? labels.done : labels.cancel
    button.style.cssText = 'padding: 10px 20px; font: inherit'
  }
  document.body.append(dialog)
  dialog.showModal()
  return new Promise(resolve => {
    dialog.onclose = () => {
      dialog.remove()
      resolve(dialog.returnValue === 'done')
    }
  })
}
