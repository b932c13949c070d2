import { USUARIO_DUENO } from '#data/session/EstadoSesion'
import { cuenta, type MovimientosCaja, type ResumenCaja, resumirCaja } from './ResumenCaja'

/** Whose money: a seller's own. */
export interface DeQuien {
  readonly idUsuario: number
  readonly usuario: string
}

/** Somebody who took or handed over money since the last cut. */
export interface CajaDeUsuario extends DeQuien {
  readonly nombre: string
  readonly resumen: ResumenCaja
}

interface Persona {
  readonly idUsuario?: number
  readonly usuario?: string
}

/** Numbers tell people apart; where a document has none, the name he signs in with, and without one it is the owner. */
const esEl = (quien: DeQuien) => (persona: Persona) =>
  persona.idUsuario
    ? persona.idUsuario === quien.idUsuario
    : (persona.usuario || USUARIO_DUENO) === quien.usuario

type Venta = MovimientosCaja['ventas'][number]
const vendedor = (venta: Venta) => ({
  idUsuario: venta.idUsuarioCierre ?? venta.idUsuarioCreador,
  usuario: venta.usuarioCierre || venta.usuarioCreador,
  nombre: venta.nombreUsuarioCierre || venta.nombreUsuarioCreador,
})

export function movimientosDe(caja: MovimientosCaja, quien: DeQuien): MovimientosCaja {
  const suyo = esEl(quien)
  return {
    ventas: caja.ventas.filter(venta => suyo(vendedor(venta))),
    abonos: caja.abonos.filter(suyo),
    entregas: caja.entregas.filter(suyo),
    movimientos: caja.movimientos.filter(suyo),
  }
}

/** The cash of each person; together it is everybody's. Who has most left to hand over comes first. */
export function cajaPorUsuario(desde: Date, caja: MovimientosCaja): CajaDeUsuario[] {
  const personas: (Persona & { nombre?: string })[] = [
    ...caja.ventas.filter(cuenta).map(vendedor),
    ...caja.abonos,
    ...caja.entregas,
    ...caja.movimientos,
  ]
  const gente = new Map<string | number, DeQuien & { nombre: string }>()
  for (const { idUsuario = 0, usuario, nombre = '' } of personas) {
    const conocida = gente.get(idUsuario || usuario || USUARIO_DUENO)
    if (conocida?.nombre) continue
    const quien = { idUsuario, usuario: usuario || (idUsuario ? '' : USUARIO_DUENO), nombre }
    gente.set(idUsuario || quien.usuario, quien)
  }
  const todos = [...gente.values()]
  // Known by his name alone, he is the one who has both.
  const repetido = (quien: DeQuien) =>
    !quien.idUsuario && todos.some(otro => otro.idUsuario && otro.usuario === quien.usuario)
  return todos
    .filter(quien => !repetido(quien))
    .map(quien => ({ ...quien, resumen: resumirCaja(desde, movimientosDe(caja, quien)) }))
    .sort((a, b) => b.resumen.saldo - a.resumen.saldo || b.resumen.cobrado - a.resumen.cobrado)
}
