/*
 * Turns articles into PDF labels for drawers and shelves and opens them in the viewer. Printing
 * everything and printing a chosen few both end in the same private method, which gathers the
 * labels, cuts them into parts and has each part drawn with the current settings, on another
 * thread when there are many. One flag covers the whole run, from gathering to the last part. The
 * settings are kept outside the class, which only reads and changes them through functions.
 */
import { makeAutoObservable, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { dibujarEnHilo } from '#business/paper/enHilo'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { elegirVariosArticulos } from '#features/catalogue/puertas'
import { abrirPdfEnVisor } from '#features/documents/puertas'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { type AjustesEtiquetaGaveta, ajustesGaveta, cambiarAjustesGaveta } from './AjustesEtiquetaGaveta'
import {
  datosEtiquetaGaveta,
  type EtiquetaGaveta,
  etiquetasDeGavetas,
  GAVETA_MUESTRA,
  llevaGaveta,
} from './EtiquetaGaveta'
import { imprimirPorPartes } from './imprimirPorPartes'
import { MAXIMO_PAGINAS } from './partirEnDocumentos'
import { generarPdfEtiquetasGaveta } from './pdfGavetas'
import type { PedidoGavetas } from './pdfGavetasEnHilo'
import { sinEstorbarVenta } from './sinEstorbarVenta'

/** Fewer are drawn before another thread has begun. */
const MUCHAS = 20

/** The labels of drawers and shelves: how they look, and one for each article that has its place. */
export class ControladorGavetas {
  generando = false

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
    void obtenerRefacciones().cargar()
  }

  get ajustes(): AjustesEtiquetaGaveta {
    return ajustesGaveta()
  }

  cambiar(cambios: Partial<AjustesEtiquetaGaveta>) {
    return cambiarAjustesGaveta(cambios)
  }

  /** One of the shop's own, as soon as there is one. */
  get muestra(): EtiquetaGaveta {
    // Whether an article qualifies can hang on its part number, so the search waits until the
    // parts index is loaded.
    if (!obtenerRefacciones().cargado) return GAVETA_MUESTRA
    const articulo = buscar('ListaArticulos').todos.find(llevaGaveta)
    return articulo ? datosEtiquetaGaveta(articulo) : GAVETA_MUESTRA
  }

  dibujarMuestra() {
    return generarPdfEtiquetasGaveta([this.muestra], this.ajustes)
  }

  imprimirTodas() {
    return this.imprimir()
  }

  /** A part was given another drawer: nobody prints all labels anew for that. */
  async imprimirAlgunas() {
    // The picker filters by part number as well as place, so without the index loaded, articles
    // that have only a part number would be left out.
    await obtenerRefacciones().cargar()
    const elegidos = await elegirVariosArticulos({
      titulo: 'Etiquetas de gaveta y anaquel',
      pista: 'Buscar por nombre, SKU o número de parte',
      accion: { icono: 'print_outlined', etiqueta: 'Imprimir' },
      entra: llevaGaveta,
    })
    if (elegidos?.length) await this.imprimir(elegidos)
  }

  private async imprimir(elegidos?: readonly Articulo[]) {
    // A second call during a run returns at once and isn't queued.
    if (this.generando) return
    this.generando = true
    try {
      const deLaTienda = await etiquetasDeGavetas(elegidos)
      // With no article that qualifies, the sample label is printed, so there is at least one
      // part.
      const etiquetas = deLaTienda.length ? deLaTienda : [GAVETA_MUESTRA]
      // Rounded up, so that the last part takes the rest: with a limit of 100, 250 labels would
      // make parts of 100, 100 and 50.
      const partes = Array.from({ length: Math.ceil(etiquetas.length / MAXIMO_PAGINAS) }, (_, i) =>
        etiquetas.slice(i * MAXIMO_PAGINAS, (i + 1) * MAXIMO_PAGINAS),
      )
      await imprimirPorPartes(partes, {
        total: etiquetas.length,
        hacer: async (parte, numero) => {
          const nombre = numero ? `etiquetas_gaveta_parte_${numero}.pdf` : 'etiquetas_gaveta.pdf'
          const pdf = await dibujarGavetas(parte, this.ajustes)
          await sinEstorbarVenta()
          await abrirPdfEnVisor(pdf, nombre)
          return true
        },
      })
    } catch (error) {
      await avisoError('No se pudieron generar las etiquetas de gaveta.', { titulo: 'Etiquetas', error })
    } finally {
      // After an await the code is outside the action that MobX wrapped around the method, so this
      // change needs one of its own. It also runs after a failure, or printing would stay blocked.
      runInAction(() => {
        this.generando = false
      })
    }
  }
}

async function dibujarGavetas(
  etiquetas: readonly EtiquetaGaveta[],
  ajustes: AjustesEtiquetaGaveta,
): Promise<Uint8Array> {
  // 19 labels are drawn right here, 20 go to the worker.
  if (etiquetas.length < MUCHAS) return generarPdfEtiquetasGaveta(etiquetas, ajustes)
  const hilo = new Worker(new URL('./pdfGavetasEnHilo.ts', import.meta.url), { type: 'module' })
  const pedido: PedidoGavetas = { etiquetas, ajustes }
  return (await dibujarEnHilo(hilo, pedido))!
}
