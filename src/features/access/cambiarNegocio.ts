import { negociosDeCuenta } from '#data/session/negociosDeCuenta'
import { abrirRuta } from '#nav/routes/navegador'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { inicialesNegocio } from '#ui/text/inicialesNegocio'

/** Each business has a session of its own: its cloud opens it to whoever says again who he is. */
export const cambiarNegocio = (negocio: string) =>
  abrirRuta('/auth-usuarios', { argumentos: { vincular: true, negocio } })

/** To another one of his account; with only two there is nothing to choose. */
export async function cambiarEmpresa(): Promise<void> {
  const otros = negociosDeCuenta().filter(({ abierto }) => !abierto)
  const opciones = otros.map(({ id, nombre }) => ({
    valor: id,
    etiqueta: nombre,
    iniciales: inicialesNegocio(nombre),
  }))
  const id = otros.length === 1 ? otros[0]!.id : await elegirOpcion('Cambiar empresa', opciones)
  if (id) await cambiarNegocio(id)
}

export const tieneOtraEmpresa = () => negociosDeCuenta().length > 0

export const accionCambiarEmpresa = () =>
  tieneOtraEmpresa() && {
    icono: 'swap_horiz',
    etiqueta: 'Cambiar empresa',
    alPresionar: cambiarEmpresa,
  }
