/** The keyboard of a phone makes the page shorter: the field with the cursor stays in the part that is left. */
export function mantenerCampoALaVista(): void {
  let alto = innerHeight
  addEventListener('resize', () => {
    const seAcorto = innerHeight < alto
    alto = innerHeight
    if (seAcorto)
      requestAnimationFrame(() => {
        const campo = document.activeElement
        if (campo?.matches('input, textarea')) campo.scrollIntoView({ block: 'center' })
      })
  })
}
