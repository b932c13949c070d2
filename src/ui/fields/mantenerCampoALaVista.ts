/** No bar of a browser is as high; every keyboard is higher. */
const ALTO_TECLADO = 150

/** The keyboard of a phone leaves less of the page: the field with the cursor stays in the part that is left. */
export function mantenerCampoALaVista(): void {
  const vista = visualViewport!
  const { body, documentElement } = document
  let alto = 0
  let tapada = false
  const acomodar = () => {
    // Whoever enlarges the page with two fingers looks at a part of it.
    if (Math.abs(vista.scale - 1) > 0.01) return
    // An iPhone lays its keyboard over the page, and pushes that up. What is fixed keeps to a body with a transform.
    const antes = tapada
    tapada = documentElement.clientHeight - vista.height > ALTO_TECLADO
    body.style.height = tapada ? `${vista.height}px` : ''
    body.style.transform = tapada ? 'translate(0)' : ''
    body.style.setProperty('--alto-visible', tapada ? `${vista.height}px` : null)
    // A phone that lies on its side has less than half of that left.
    body.classList.toggle('con-teclado', tapada || vista.height <= (vista.width < 600 ? 480 : 260))
    const seAcorto = vista.height < alto
    alto = vista.height
    if (tapada !== antes) {
      // Menus are placed by the height of the window: elsewhere it is that of what is left.
      const innerHeight = {
        get: () => (tapada ? vista.height : documentElement.clientHeight),
        configurable: true,
      }
      Object.defineProperty(window, 'innerHeight', innerHeight)
      dispatchEvent(new Event('resize'))
    }
    if (!seAcorto && !tapada) return
    requestAnimationFrame(() => {
      const campo = document.activeElement
      if (seAcorto && campo?.matches('input, textarea')) campo.scrollIntoView({ block: 'center' })
      if (tapada) scrollTo(0, 0)
    })
  }
  for (const suceso of ['resize', 'scroll']) vista.addEventListener(suceso, acomodar)
  acomodar()
}
