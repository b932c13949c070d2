/** Takes back that an old part came, once nobody tells the cloud of it again. */
export const retirarCasco: typeof import('./retirarCasco').retirarCasco = async uuid =>
  (await import('./retirarCasco')).retirarCasco(uuid)
