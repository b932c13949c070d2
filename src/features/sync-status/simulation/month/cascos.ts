/*
 * Sells parts with a deposit for the old one, pays that deposit back when the old part is brought
 * in, and can undo such a receipt. The Nota of the sale links the three: cobrarEnCaja writes how
 * many old parts are expected, and devolver shifts the count between cascos and traidos.
 */
import { obtenerCascos } from '#features/autoparts/cores/ListaCascos'
import { deshacerRecepcion, recibirCasco } from '#features/autoparts/cores/recibirCasco'
import { cobrarEnCaja } from './cobrarEnCaja'
import type { Nota } from './Libreta'
import { type Puesto, permiso } from './Puesto'
import { CLIENTES, PAGA } from './surtido'

/** Who buys a new part leaves money for his old one, and brings that to whatever till. */
export const cascos = (p: Puesto) => {
  const { libreta, azar } = p
  // Receiving 2 lowers the pending parts and deposits by 2, raises traidos by 2 and pays out twice
  // PAGA. A negative quantity reverses all four.
  const devolver = (nota: Nota, cantidad: number) => {
    nota.cascos -= cantidad
    nota.traidos += cantidad
    p.depositarCascos(-cantidad)
    p.efectivo(-cantidad * PAGA)
  }
  return {
    async venderConCasco() {
      const movida = p.tomar(['CLAVO'])
      if (!movida) return
      const { caja } = p.equipo
      const quien = azar.uno(CLIENTES)
      caja.actual.comprador.fijarCliente(p.cliente(quien))
      await caja.agregarArticulo(p.articulo('CLAVO'), movida.cantidad)
      caja.lineas.agregarDepositoCasco(p.articulo('CLAVO'), 100)
      const { cantidad } = movida
      // One old part is expected for each new one sold.
      await cobrarEnCaja(p, { movidas: [movida], quien, cascos: cantidad })
    },
    async recibirCasco() {
      const [uuid, nota] = p.mia(libreta.notas, ({ cascos, debe }) => cascos > 0 && !debe) ?? []
      if (!uuid || !nota) return
      const casco = obtenerCascos().pendientes.find(({ idVenta }) => idVenta === uuid)!
      // May be fewer than are pending, so one sale can have several receipts.
      const cantidad = azar.entero(1, casco.cantidad)
      const traido = {
        cantidad,
        porPieza: PAGA,
        forma: 'efectivo',
        condicion: 'reconstruible',
        notas: '',
      } as const
      await recibirCasco(casco, traido, permiso)
      devolver(nota, cantidad)
    },
    /** It was somebody else's. */
    async deshacerCasco() {
      const [uuid, nota] = p.mia(libreta.notas, ({ traidos }) => traidos > 0) ?? []
      if (!uuid || !nota) return
      const casco = obtenerCascos().todos.find(
        ({ idVenta, tipo }) => idVenta === uuid && tipo === 'recibido_cliente',
      )!
      await deshacerRecepcion(casco, permiso)
      // The quantity of this one receipt is undone, not nota.traidos, which may add up several.
      devolver(nota, -casco.cantidad)
    },
  }
}
