import { estaAnulado } from '#business/document/AbonoVenta'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { calcularTotales } from '#business/document/totales'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { cambiarFormaPago } from '#features/sales/changes/cambiarFormaPago'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { guardarCredito } from '#features/sales/changes/guardarCredito'
import { fallaAlUnir, unirNotas } from '#features/sales/changes/unirNotas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { buscar } from '#registry'
import { cobrarEnCaja } from './cobrarEnCaja'
import type { Nota } from './Libreta'
import { type Puesto, permiso } from './Puesto'
import { CLIENTES, TODAS } from './surtido'

const SIN_SERIE = TODAS.filter(clase => clase !== 'TALADRO')

/** Sales, what is paid on them, and all that is put right of them later, at whatever till. */
export const ventas = (p: Puesto) => {
  const { libreta, azar, cada, caja } = p
  const suma = (movidas: Nota['movidas']) => libreta.importe(movidas)
  const editable = (sirve: (nota: Nota) => boolean = () => true) =>
    p.mia(libreta.notas, (nota, uuid) => nota.debe > 0 && p.esEditable(uuid) && sirve(nota))

  return {
    async vender() {
      const una = p.tomar()
      const otra = una && p.tomar(TODAS.filter(clase => clase !== una.clase))
      const movidas = [una, otra].flatMap(movida => movida ?? [])
      if (!movidas.length) return
      const [quien, aCredito, { enEfectivo, como }] = [azar.uno(CLIENTES), cada(2), p.pago()]
      const nuevo = p.documento(movidas, quien, aCredito)
      const venta: DetalleVenta = await buscar('ServicioVentas').crearVenta(
        nuevo,
        aCredito ? undefined : como,
      )
      for (const { clase, series } of movidas)
        if (series.length)
          await obtenerSeries().vender({ articulo: p.articulo(clase), series, mesesGarantia: 0 }, venta)
      const total = suma(movidas)
      const efectivo = !aCredito && enEfectivo ? [{ caja, monto: total }] : []
      libreta.notas.set(venta.idUuid, {
        ...{ movidas, quien, total, aCredito, caja, efectivo },
        debe: aCredito ? total : 0,
      })
      libreta.tocar(venta.idUuid, caja)
      p.vender(movidas)
      for (const { monto } of efectivo) p.efectivo(monto)
      if (aCredito) libreta.deben[quien] += total
    },
    /** What it would cost; he may come back to any till. */
    async cotizar() {
      const movida = p.tomar(SIN_SERIE)
      if (!movida) return
      const { clase, talla, cantidad } = movida
      const quien = azar.uno(CLIENTES)
      const { idUuid } = await buscar('ServicioVentas').guardarCotizacion(p.documento([movida], quien, false))
      libreta.cotizaciones.set(idUuid, { quien, clase, talla, cantidad })
      libreta.tocar(idUuid, caja)
    },
    async cobrarCotizacion() {
      const [uuid, cotizada] = p.mia(libreta.cotizaciones) ?? []
      if (!uuid || !cotizada) return
      const { quien, clase, talla, cantidad } = cotizada
      const movidas = p.repartir(clase, talla, cantidad)
      if (!movidas) return
      await p.equipo.retomar(uuid)
      await cobrarEnCaja(p, { movidas, quien })
      libreta.cotizaciones.delete(uuid)
    },
    async cancelar() {
      const [uuid, nota] = p.mia(libreta.notas) ?? []
      if (!uuid || !nota) return
      // Who was paid gives it back, or whoever cancels it.
      const alla = cada(2)
      const cajas = libreta.cajones.map((_, i) => `caja ${i + 1}`)
      await cancelarVenta(await p.completa(uuid), permiso, new Set(alla ? cajas : []))
      libreta.notas.delete(uuid)
      p.vender(nota.movidas, -1)
      for (const pago of nota.efectivo) p.efectivo(-pago.monto, alla ? pago.caja : caja)
      libreta.deben[nota.quien] -= nota.debe
      const apartado = nota.apartado && libreta.apartados.get(nota.apartado)
      if (!apartado) return
      apartado.estado = 'abierto'
      libreta.tocar(nota.apartado!, caja)
    },
    async abonar() {
      const [uuid, nota] = editable() ?? []
      if (!uuid || !nota) return
      const monto = cada(2) ? nota.debe : Math.ceil(nota.debe / 2)
      const enEfectivo = !cada(3)
      const venta = buscar('ListaVentas').porUuid(uuid)!
      const { idUuid } = await registrarAbono(venta, {
        monto,
        metodoPago: enEfectivo ? 'EFECTIVO' : 'TRANSFERENCIA',
      })
      nota.debe -= monto
      libreta.deben[nota.quien] -= monto
      nota.efectivo = [...nota.efectivo, { abono: idUuid, caja, monto: enEfectivo ? monto : 0 }]
      if (enEfectivo) p.efectivo(monto)
    },
    async quitarAbono() {
      const [uuid, nota] = p.mia(libreta.notas, ({ efectivo }) => efectivo.some(({ abono }) => abono)) ?? []
      if (!uuid || !nota) return
      const abono = azar.uno((await p.completa(uuid)).abonos.filter(uno => !estaAnulado(uno)))
      await anularAbono(abono, permiso)
      nota.debe += abono.montoAbono
      libreta.deben[nota.quien] += abono.montoAbono
      p.efectivo(-nota.efectivo.find(pago => pago.abono === abono.idUuid)!.monto)
      nota.efectivo = nota.efectivo.filter(pago => pago.abono !== abono.idUuid)
    },
    /** The money is where it was sold. */
    async corregirPago() {
      const alContado = (nota: Nota) => !nota.debe && !nota.aCredito && !nota.apartado
      const [uuid, nota] = p.mia(libreta.notas, alContado) ?? []
      if (!uuid || !nota) return
      const { enEfectivo, como } = p.pago()
      await cambiarFormaPago(await p.completa(uuid), como, permiso)
      const antes = nota.efectivo.reduce((suma, { monto }) => suma + monto, 0)
      const ahora = enEfectivo ? nota.total : 0
      p.efectivo(ahora - antes, nota.caja)
      nota.efectivo = [{ caja: nota.caja, monto: ahora }]
    },
    /** Pieces come back, or others are added, wherever this till stands by now. */
    async cambiarNota() {
      const [uuid, nota] = editable(({ movidas }) => movidas.every(({ series }) => !series.length)) ?? []
      if (!uuid || !nota) return
      const anterior = await p.completa(uuid)
      const nueva = cada(2) ? p.tomar(SIN_SERIE) : undefined
      const [primera, ...resto] = nota.movidas
      const quedan = nueva
        ? [...nota.movidas, nueva]
        : [{ ...primera!, cantidad: primera!.cantidad - 1 }, ...resto].filter(({ cantidad }) => cantidad > 0)
      const total = suma(quedan)
      if (!quedan.length || total < nota.total - nota.debe) return
      const conservadas = anterior.items.flatMap((item, i) => {
        const cantidad = nueva || i ? item.cantidad : item.cantidad - 1
        // A set has its pieces in it.
        const { componentesKit } = p.renglon({ ...nota.movidas[i]!, cantidad })
        return cantidad > 0 ? { ...item, cantidad, componentesKit } : []
      })
      const lineas = [...conservadas, ...(nueva ? [p.renglon(nueva)] : [])]
      const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 })
      await guardarCredito(anterior, { ...p.documento([], nota.quien, true), lineas, totales }, permiso)
      p.vender(nota.movidas, -1)
      p.vender(quedan)
      libreta.deben[nota.quien] += total - nota.total
      Object.assign(nota, { movidas: quedan, debe: nota.debe + total - nota.total, total })
    },
    async unir() {
      const [una, otra] = [editable(), editable()]
      if (!una || !otra || una[0] === otra[0]) return
      const dos = await Promise.all([una, otra].map(([uuid]) => p.completa(uuid)))
      if (fallaAlUnir(dos)) return
      const unida = await unirNotas(dos)
      const suyas = [una[1], otra[1]]
      for (const [uuid] of [una, otra]) libreta.notas.delete(uuid)
      const total = (cual: 'total' | 'debe') => suyas.reduce((suma, nota) => suma + nota[cual], 0)
      libreta.notas.set(unida.idUuid, {
        ...suyas[0]!,
        movidas: suyas.flatMap(({ movidas }) => movidas),
        efectivo: suyas.flatMap(({ efectivo }) => efectivo),
        ...{ total: total('total'), debe: total('debe') },
      })
      libreta.tocar(unida.idUuid, caja)
    },
  }
}
