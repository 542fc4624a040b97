const ownTargets = 'input[type="file"], [contenteditable="true"]'

function refuse(event: DragEvent): void {
  const { dataTransfer, target } = event
  if (event.defaultPrevented || !dataTransfer?.types.includes('Files')) return
  if (target instanceof Element && target.closest(ownTargets)) return
  event.preventDefault()
  dataTransfer.dropEffect = 'none'
}

/** A file dropped beside its target would open in place of the application, and take along what was typed. */
export function refuseStrayFiles(): void {
  addEventListener('dragover', refuse)
  addEventListener('drop', refuse)
}
