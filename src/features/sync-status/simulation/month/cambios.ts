import { nuevoUuid } from '#data/database/ids'
import { anularCambio } from '#features/modules/exchanges/anularCambio'
import { obtenerCambios } from '#features/modules/exchanges/ListaCambios'
import { loQueTiene } from '#features/modules/exchanges/loQueTiene'
import { registrarCambio } from '#features/modules/exchanges/registrarCambio'
import type { Cambio } from './Libreta'
import { type Puesto, permiso } from './Puesto'
import { CUESTA, PAGA } from './surtido'

/** One piece comes back to wherever this till stands, for another one or for his money; or it was the wrong ticket. */
export const cambios = (p: Puesto) => {
  const { libreta, azar, cada, caja } = p
  const anotar = ({ vuelve, sale }: Cambio, signo: 1 | -1) => {
    libreta.mover([vuelve], signo, caja)
    libreta.anotarAjenas([vuelve], signo === 1 ? -1 : 1)
    if (!sale) return p.efectivo(-signo * PAGA)
    libreta.mover([sale], signo === 1 ? -1 : 1, caja)
    libreta.anotarAjenas([sale], signo)
  }

  return {
    async cambiar() {
      const [uuid, nota] = p.mia(libreta.notas, ({ debe, apartado }) => !debe && !apartado) ?? []
      if (!uuid || !nota) return
      const venta = await p.completa(uuid)
      const i = azar.entero(0, nota.movidas.length - 1)
      const entra = loQueTiene(venta).find(({ de }) => de === `${i}`)!
      const suya = nota.movidas[i]!
      const vuelve = { ...suya, cantidad: 1, sucursal: p.sucursal, series: suya.series.slice(0, 1) }
      const otra = cada(2) ? p.tomar() : undefined
      const sale = otra && { ...otra, cantidad: 1, series: otra.series.slice(0, 1) }
      const { idUuid } = await registrarCambio({
        ...{ idUuid: nuevoUuid(), venta, cliente: p.cliente(nota.quien).idUuid, nombreCliente: nota.quien },
        entra: { ...entra, cantidad: 1 },
        sale: sale && {
          ...{ de: '', articulo: p.articulo(sale.clase).idUuid, nombre: sale.clase, cantidad: 1, lotes: [] },
          variante: p.varianteDe(sale.clase, sale.talla)?.idUuid ?? '',
          ...{ precio: PAGA, sinIva: 100, costo: CUESTA },
        },
        series: { entran: vuelve.series, salen: sale?.series ?? [] },
        ...{ danada: false, forma: 'efectivo', motivo: 'Talla', vehiculo: '', autorizo: '' },
      })
      const cambio = { vuelve, sale }
      anotar(cambio, 1)
      libreta.cambios.set(idUuid, cambio)
      libreta.tocar(idUuid, caja)
      // What was changed stays as it is.
      libreta.notas.delete(uuid)
    },
    async anularCambio() {
      const [uuid, cambio] = p.mia(libreta.cambios, ({ vuelve }) => libreta.siguenAhi(vuelve, caja)) ?? []
      if (!uuid || !cambio) return
      await p.otroLugar()
      await anularCambio(obtenerCambios().porUuid(uuid)!, permiso)
      libreta.cambios.delete(uuid)
      anotar(cambio, -1)
    },
  }
}
