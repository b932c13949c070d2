import { makeAutoObservable } from 'mobx'
import { plataforma } from '#platform/Plataforma'
import { buscar, obtener } from '#registry'
import { sinAcentos } from '#ui/textos/sinAcentos'
import type { ResumenVenta } from '../DocumentoVenta'

declare module '#registry' {
  interface Servicios {
    ControladorHistorialVentas: ControladorHistorialVentas
  }
}

const CLAVE_POR_FOLIO = 'historial_ventas_ordenar_por_folio'

/** One document of the list. The first of a day carries the day. */
export interface RenglonHistorial {
  readonly venta: ResumenVenta
  readonly dia?: Date
}

const porFolio = new Intl.Collator('es', { numeric: true }).compare

/** Names repeat by the thousand; each is worked out once. */
const simples = new Map<string, string>()
function simplificar(texto: string): string {
  const hecho = simples.get(texto) ?? sinAcentos(texto)
  simples.set(texto, hecho)
  return hecho
}

/** Sales and quotes, found by folio, customer, seller, note or amount. It outlives its page. */
export class ControladorHistorialVentas {
  busqueda = ''
  porFolio = plataforma().preferencias.leer(CLAVE_POR_FOLIO) === true

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  private get ordenadas(): readonly ResumenVenta[] {
    const { recientes } = buscar('ListaVentas')
    return this.porFolio ? [...recientes].sort((a, b) => porFolio(b.folio, a.folio)) : recientes
  }

  get encontradas(): readonly ResumenVenta[] {
    const buscado = sinAcentos(this.busqueda.trim())
    if (!buscado) return this.ordenadas
    const monto = Number(buscado.replace(/[$,]/g, ''))
    return this.ordenadas.filter(
      v =>
        v.folio.toLowerCase().includes(buscado) ||
        simplificar(v.nombreCliente).includes(buscado) ||
        simplificar(v.usuarioCreador).includes(buscado) ||
        simplificar(v.descripcion).includes(buscado) ||
        Math.abs(v.total - monto) < 0.005,
    )
  }

  /** In order of time the days have headings. */
  get renglones(): readonly RenglonHistorial[] {
    if (this.porFolio) return this.encontradas.map(venta => ({ venta }))
    let [desde, hasta] = [0, 0]
    return this.encontradas.map(venta => {
      const { fechaDocumento: dia } = venta
      const hora = dia?.getTime() ?? 0
      if (!dia || (hora >= desde && hora < hasta)) return { venta }
      desde = new Date(dia).setHours(0, 0, 0, 0)
      hasta = new Date(dia).setHours(24, 0, 0, 0)
      return { venta, dia }
    })
  }

  buscarTexto(texto: string) {
    this.busqueda = texto
  }

  ordenarPorFolio(porFolio: boolean) {
    this.porFolio = porFolio
    void plataforma().preferencias.guardar(CLAVE_POR_FOLIO, porFolio)
  }
}

export const obtenerHistorialVentas = (): ControladorHistorialVentas =>
  obtener('ControladorHistorialVentas', () => new ControladorHistorialVentas())
