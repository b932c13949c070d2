/** Loads the page again. A change of its address would call that off: the program can make none any more, and one under way is waited for. */
export function recargar(): void {
  const quieto = () => {}
  Object.assign(history, {
    pushState: quieto,
    replaceState: quieto,
    go: quieto,
    back: quieto,
    forward: quieto,
  })
  addEventListener('popstate', () => location.reload())
  location.reload()
}
