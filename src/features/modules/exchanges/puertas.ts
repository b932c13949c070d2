/** Takes an exchange back once nobody sends it to the cloud again. */
export const retirarCambio: typeof import('./pedirAnular').retirarCambio = async uuid =>
  (await import('./pedirAnular')).retirarCambio(uuid)
