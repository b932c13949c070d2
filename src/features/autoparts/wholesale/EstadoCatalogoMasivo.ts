import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { type FilaProducto, ImportacionProductos } from '#features/catalogue/import/puertas'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { avisarHecho, avisoAdvertencia, avisoError } from '#ui/dialogs/avisos'
import { Progreso } from '#ui/dialogs/Progreso'
import { ArchivoIlegible } from '#ui/files/ArchivoIlegible'
import type { LecturaImportacion } from '#ui/files/importacion'
import { leerTablaAparte } from '#ui/files/leerTablaAparte'
import { pedirTextoPegado } from '#ui/files/pedirTextoPegado'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { obtenerRefacciones } from '../IndiceRefacciones'
import {
  type CostoDeLista,
  type CruceCosto,
  cambiaCosto,
  cambiaPrecio,
  cambiosDeCruce,
  cruzar,
  cruzarConCatalogo,
  leerListaMayorista,
  leerPreciosCfdi,
  seRecomienda,
  variacionPorcentual,
} from './cruzarLista'

const MARGEN_MAXIMO = 300
const TITULO = { titulo: 'Lista del mayorista' }
const esXml = (bytes: Uint8Array) => /^[^\w<]*</.test(new TextDecoder('latin1').decode(bytes.subarray(0, 64)))

let abierta: { readonly base: unknown; readonly estado: EstadoCatalogoMasivo } | undefined

/**
 * A long list is worked on between two customers: whoever comes back finds it, with its marks and whatever is being
 * written. Another business has none of it.
 */
export function listaAbierta(): EstadoCatalogoMasivo {
  const base = baseLocalAbierta()
  const estado = abierta?.base === base ? abierta?.estado : undefined
  estado?.ponerAlDia()
  abierta = { base, estado: estado ?? new EstadoCatalogoMasivo() }
  return abierta.estado
}

/** A wholesaler's list, or a purchase invoice, held against the catalogue: what each part costs now, and should be sold for. */
export class EstadoCatalogoMasivo {
  nombre = ''
  leyendo = false
  /** Prices are being written, or taken back. */
  progreso: Progreso | undefined
  /** Percent. */
  margenMinimo = 35
  /** An invoice tells its prices without VAT. */
  conIva = false
  deFactura = false
  private pares: readonly { readonly fila: CostoDeLista; readonly articulo: Articulo }[] = []
  private errores: LecturaImportacion<CostoDeLista>['errores'] = []
  sobran: readonly CostoDeLista[] = []
  readonly lista = new ListaFiltrada<CruceCosto>({
    fuente: () => this.cruces,
    texto: ({ articulo, codigo }) => [codigo, articulo.nombre, articulo.sku],
    filtros: [
      { clave: 'todos', grupo: 'costo', etiqueta: 'Todos' },
      { clave: 'suben', grupo: 'costo', etiqueta: 'Suben', pasa: uno => variacionPorcentual(uno) > 0 },
      { clave: 'bajan', grupo: 'costo', etiqueta: 'Bajan', pasa: uno => variacionPorcentual(uno) < 0 },
    ],
    ordenes: {
      lista: { etiqueta: 'Como en la lista' },
      variacion: {
        etiqueta: 'Mayor cambio',
        por: uno => Math.abs(variacionPorcentual(uno)),
        descendente: true,
      },
    },
  })
  /** Takes costs and prices over, a portion at a time, and back again. */
  private readonly precios = new ImportacionProductos<FilaProducto & { readonly idUuid: string }>({
    diario: 'mayoristas',
    hallar: ({ idUuid }) => buscar('ListaArticulos').porUuid(idUuid),
  })

  constructor() {
    makeAutoObservable<this, 'pares' | 'errores' | 'precios'>(
      this,
      {
        lista: false,
        precios: false,
        pares: observableRef,
        errores: observableRef,
        sobran: observableRef,
      },
      { autoBind: true },
    )
  }

  get cruces(): readonly CruceCosto[] {
    const { margenMinimo, conIva, deFactura } = this
    const como = { margenMinimo, conIva: conIva && !deFactura }
    return this.pares.map(({ fila, articulo }) => cruzar(fila, articulo, como))
  }

  get hayUltima(): boolean {
    return this.precios.hayUltima
  }

  /** What became of the rows. */
  get resumen(): string {
    const { pares, sobran, errores } = this
    return [
      `${contar(pares.length, ['pieza', 'piezas'])} de tu catálogo`,
      sobran.length > 0 && `${contar(sobran.length, ['fila', 'filas'])} que no tienes`,
      errores.length > 0 && `${errores.length} sin número o sin costo`,
    ]
      .filter(Boolean)
      .join(' · ')
  }

  fijarMargen(margen: number | undefined) {
    // A slip would be a price tenfold.
    if (margen === undefined || margen > MARGEN_MAXIMO || margen === this.margenMinimo) return
    this.margenMinimo = margen
    this.recomendar()
  }

  fijarConIva(conIva: boolean) {
    this.conIva = conIva
    this.recomendar()
  }

  async elegirArchivo() {
    const tipos = ['.xml', '.xlsx', '.csv', '.txt']
    const [archivo] = await plataforma().sistema.elegirArchivos({ tipos })
    if (archivo) await this.leer(archivo)
  }

  async pegar() {
    const texto = await pedirTextoPegado()
    if (texto) await this.leerTexto(texto)
  }

  leerTexto(texto: string) {
    const bytes = new TextEncoder().encode(texto)
    return this.leer({ nombre: 'Lista pegada.csv', tipo: 'text/csv', bytes })
  }

  async leer({ nombre, bytes }: ArchivoElegido) {
    if (this.leyendo || this.progreso) return
    this.leyendo = true
    const deFactura = esXml(bytes)
    try {
      await Promise.all([buscar('ListaArticulos').carga, obtenerRefacciones().cargar()])
      const { filas, errores } = deFactura
        ? await leerPreciosCfdi(bytes)
        : await leerListaMayorista(await leerTablaAparte(bytes, nombre, ''))
      const { pares, sobran } = await cruzarConCatalogo(filas)
      runInAction(() => Object.assign(this, { nombre, deFactura, pares, sobran, errores }))
      this.lista.limpiar()
      this.recomendar()
      const [grave] = filas.length ? [] : errores
      if (grave) void avisoAdvertencia(grave.mensaje, TITULO)
      else if (!pares.length)
        void avisoAdvertencia(
          'Ninguna pieza de la lista está en tu catálogo. Impórtalas en la otra pestaña.',
          TITULO,
        )
    } catch (error) {
      const propio = error instanceof ArchivoIlegible || (error as Error).name === 'CfdiNoSirve'
      void avisoError(propio ? (error as Error).message : 'No se pudo leer la lista.', { ...TITULO, error })
    } finally {
      runInAction(() => {
        this.leyendo = false
      })
    }
  }

  /** Marks what may be taken over without a second look. */
  private recomendar() {
    this.lista.fijarMarcando(true)
    this.lista.fijarMarcados(new Set(this.cruces.filter(seRecomienda).map(({ idUuid }) => idUuid)))
  }

  async aplicar(cruces: readonly CruceCosto[]) {
    const filas = cruces
      .filter(uno => cambiaCosto(uno) || cambiaPrecio(uno))
      .map(uno => ({ idUuid: uno.idUuid, datos: cambiosDeCruce(uno) }))
    if (!filas.length) return avisoAdvertencia('En esas piezas no cambia nada.', TITULO)
    const hecho = await this.trabajar('Actualizando costos y precios…', progreso =>
      this.precios.importar(filas, progreso),
    )
    if (hecho)
      avisarHecho(contar(hecho.actualizados, ['pieza actualizada', 'piezas actualizadas']), TITULO.titulo)
  }

  async deshacer() {
    const cuantas = await this.trabajar('Deshaciendo…', progreso => this.precios.deshacerUltima(progreso))
    if (cuantas !== undefined)
      avisarHecho(`${contar(cuantas, ['pieza', 'piezas'])} como antes`, TITULO.titulo)
  }

  private async trabajar<R>(
    mensaje: string,
    tarea: (progreso: Progreso) => Promise<R>,
  ): Promise<R | undefined> {
    if (this.progreso) return undefined
    this.progreso = new Progreso(mensaje)
    try {
      return await tarea(this.progreso)
    } catch (error) {
      await avisoError('No se pudo terminar. Lo que ya cambió se puede deshacer.', { ...TITULO, error })
      return undefined
    } finally {
      runInAction(() => {
        this.progreso = undefined
      })
      this.ponerAlDia()
      this.recomendar()
    }
  }

  /** The products as they are now. */
  ponerAlDia() {
    if (this.progreso) return
    const lista = buscar('ListaArticulos')
    this.pares = this.pares.flatMap(({ fila, articulo }) => {
      const ahora = lista.porUuid(articulo.idUuid)
      return ahora ? [{ fila, articulo: ahora }] : []
    })
  }
}
