import '#platform/suplirFaltas'

/** What the program was started with, and its secret. */
function leerDireccion() {
  const argumentos = new URLSearchParams(location.search).getAll('arg')
  // Behind "#" stands the secret at the first opening, and the page on screen from there on.
  const entregada = location.hash.startsWith('#/') ? '' : location.hash.slice(1)
  const llave = entregada || localStorage.getItem('llave') || ''
  return { argumentos, llave, conLlave: entregada !== '' }
}

// A page that the browser kept aside comes back without its line to the host.
window.addEventListener('pageshow', e => e.persisted && location.reload())
// A new address for the same window differs only behind its "#".
window.addEventListener('hashchange', () => location.hash.startsWith('#/') || location.reload())

const llamada = leerDireccion()
// The customer's window never becomes a till: who works there would take the shop over. Its own start has a key.
if (sessionStorage.getItem('pantallaCliente') !== null && !llamada.conLlave)
  location.replace('/pantalla-cliente.html')
else abrir()

/** The parts of the program load side by side: while one runs, the browser makes the others ready. */
function abrir() {
  sessionStorage.removeItem('pantallaCliente')
  const programa = import('#app/iniciar')
  void import('./conectar').then(({ conectar }) => conectar(llamada, programa))
}
