const MS_SIN_CEDER = 12
let desde = 0

/** Lets the page draw and answer keys, unless it has just done so. A hidden page isn't held up, as a timer would be. */
export async function ceder(): Promise<void> {
  if (performance.now() - desde < MS_SIN_CEDER) return
  const { port1, port2 } = new MessageChannel()
  await new Promise(seguir => {
    port1.onmessage = seguir
    port2.postMessage(undefined)
  })
  port1.close()
  desde = performance.now()
}
