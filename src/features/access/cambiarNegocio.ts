import { abrirRuta } from '#nav/routes/navegador'

/** Each business has a session of its own: its cloud opens it to whoever says again who he is. */
export const cambiarNegocio = (negocio: string) =>
  abrirRuta('/auth-usuarios', { argumentos: { vincular: true, negocio } })
