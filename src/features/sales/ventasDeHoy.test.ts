/*
 * Checks whose sales count in the figures of the day: a seller's own at all tills, or everybody's
 * for an administrator. The list of sales is a stub in the registry with three documents, so only
 * session and role decide what is seen, and both are switched between the expectations.
 */
import { expect, it } from 'vitest'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { hayDeOtraCaja, ventasDeHoy } from './ventasDeHoy'

it('tells a seller who changed tills what he has sold at both, and nothing of what others did', async () => {
  await abrirBaseDePrueba()
  const hoy = new Date()
  const venta = (usuarioCreador: string, total: number, guardadaAqui: boolean) => ({
    ...leerDocumentoVenta({ tipoDocumento: 'VENTA', total, usuarioCreador }),
    fechaDocumento: hoy,
    guardadaAqui,
  })
  const ventas = [venta('paco', 100, false), venta('paco', 58, true), venta('toña', 500, true)]
  registrar('ListaVentas', { delDia: () => ventas, ampliadas: [] } as never)
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  const rol = registrar('RolActual', new RolActual())
  rol.fijarPerfil(perfilDeRol('VENDEDOR'))
  sesion.abrirSesionNube('t', { idUsuario: 1, usuario: 'paco', rol: 'cajero' })
  expect([hayDeOtraCaja(hoy), ventasDeHoy(hoy)]).toEqual([true, { documentos: 2, total: 158 }])
  sesion.abrirSesionNube('t', { idUsuario: 2, usuario: 'toña', rol: 'cajero' })
  // Paco's sale from the other till is filtered out before the question is asked, so for toña,
  // whose one sale was saved here, the first answer is false.
  expect([hayDeOtraCaja(hoy), ventasDeHoy(hoy)]).toEqual([false, { documentos: 1, total: 500 }])
  rol.fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  expect(ventasDeHoy(hoy)).toEqual({ documentos: 3, total: 658 })
})
