import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { estadoPrecio, margenPrecio, perdidaPrecio, precioSugerido } from '#business/price/precioDia'
import { perdidaEmpaque, preciosDesfasados } from '#business/price/preciosDesfasados'
import { preciosGremio } from '#features/autoparts/tarifasGremio'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { confirmar, ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import { porPorciones } from '#ui/files/porPorciones'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { leerCosto, leerPrecio } from '../editor/cambiosArticulo'
import { confirmarSinPrecio } from '../editor/confirmarSinPrecio'
import { textoCosto, textoPrecio } from '../editor/DatosArticulo'
import type { CambiosArticulo } from '../partesArticulo'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { cargarCodigos } from '../search/codigoEntero'
import { leerCodigo } from '../search/leerCodigo'

export type ColumnaPrecio = 'costo' | 'precio'
interface Escrito extends Readonly<Partial<Record<ColumnaPrecio, string>>> {
  /** What stood there when the first of them was typed over. */
  readonly antes: Readonly<Record<ColumnaPrecio, string>>
}

interface Hoja {
  /** What was typed over, by product. */
  escritos: Readonly<Record<string, Escrito>>
}

interface Celda {
  uuid: string
  columna: ColumnaPrecio
}

const COLUMNAS = ['costo', 'precio'] as const
/** So many are named one by one to whoever has to agree. */
const MUCHOS = 6
/** All of a morning's prices hold, or none. A whole catalogue is written a few at a time, or no till could sell meanwhile. */
const DE_UNA_VEZ = 500

const enLista = (articulo: Articulo, columna: ColumnaPrecio): string =>
  columna === 'costo'
    ? textoCosto(articulo.precioCompra, true, articulo)
    : textoPrecio(articulo.precioVenta, true, articulo)

const confirmarSoloPrecios = () =>
  confirmar('¿Guardar solo los precios?', 'Los costos nuevos se quedan escritos aquí, sin guardar.', {
    confirmar: 'Guardar precios',
  })

/** What was typed before in that row stays. */
const conEscrito = (
  articulo: Articulo,
  escrito: Escrito | undefined,
  columna: ColumnaPrecio,
  texto: string,
): Escrito => ({
  ...(escrito ?? { antes: { costo: enLista(articulo, 'costo'), precio: enLista(articulo, 'precio') } }),
  [columna]: texto,
})

/** Today's costs and prices as one sheet: typed down its columns, and saved all at once. Both are with VAT. */
export class PreciosDia {
  readonly f = new Formulario<Hoja, number>(
    { escritos: {} },
    {
      revisar: () => this.revisar(),
      guardar: () => this.guardar(),
      puedeEditar: puedeEditarArticulos,
      alFallar: 'No se guardaron los precios. Lo que escribiste sigue aquí.',
    },
  )
  readonly lista = new ListaFiltrada<Articulo>({
    fuente: () => buscar('ListaArticulos'),
    entra: ({ esServicio }) => !esServicio,
    texto: ({ nombre, sku, plu, codigoBarras, skuProveedor, claveProveedor }) => [
      nombre,
      sku,
      // By itself, too: Enter takes who is called just that, and not the first one with a 7 in some code.
      plu && String(plu),
      plu && `PLU ${plu}`,
      codigoBarras,
      skuProveedor,
      claveProveedor,
    ],
    filtros: [
      { clave: 'bascula', etiqueta: 'Báscula', pasa: ({ usaBascula }) => usaBascula },
      { clave: 'perecedero', etiqueta: 'Perecedero', pasa: ({ perecedero }) => perecedero },
    ],
    ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
  })
  /** What `sugerir` has put where, by product: it may change that again. */
  readonly #sugeridos = new Map<string, string>()
  /** Where the cursor is to go as soon as that row is there. */
  destino: Celda | undefined
  /** Where it is. */
  actual: Celda | undefined
  /** The row that can't be saved. */
  defecto = ''
  /** Those that were saved last, by their UUIDs. */
  #guardados: readonly string[] = []

  constructor() {
    makeAutoObservable(this, { f: false, lista: false }, { autoBind: true })
  }

  texto(articulo: Articulo, columna: ColumnaPrecio): string {
    return this.f.datos.escritos[articulo.idUuid]?.[columna] ?? enLista(articulo, columna)
  }

  escribir(articulo: Articulo, columna: ColumnaPrecio, texto: string) {
    const { escritos } = this.f.datos
    const { idUuid } = articulo
    this.f.cambiar('escritos', {
      ...escritos,
      [idUuid]: conEscrito(articulo, escritos[idUuid], columna, texto),
    })
  }

  entrar({ idUuid }: Articulo, columna: ColumnaPrecio) {
    this.actual = { uuid: idUuid, columna }
  }

  dejar() {
    this.actual = undefined
  }

  /** Whether the cursor is in a figure that was typed over … */
  get porDeshacer(): boolean {
    const { actual } = this
    return actual !== undefined && this.f.datos.escritos[actual.uuid]?.[actual.columna] !== undefined
  }

  /** … which is then as it was. */
  deshacer() {
    if (this.actual) this.quitar(this.actual)
  }

  private quitar({ uuid, columna }: Celda) {
    const { [uuid]: suyos, ...resto } = this.f.datos.escritos
    if (!suyos) return
    const otra: Escrito = { ...suyos, [columna]: undefined }
    const queda = COLUMNAS.some(una => otra[una] !== undefined)
    this.f.cambiar('escritos', queda ? { ...resto, [uuid]: otra } : resto)
  }

  /** What was emptied, or typed as it had been, is as it was. */
  asentar(articulo: Articulo, columna: ColumnaPrecio) {
    const texto = this.f.datos.escritos[articulo.idUuid]?.[columna]
    if (texto === undefined) return
    const valor = leerDinero(texto)
    const cambia =
      valor === undefined
        ? fallaDeNumero(texto) !== undefined
        : valor !== leerDinero(enLista(articulo, columna))
    if (!cambia) this.quitar({ uuid: articulo.idUuid, columna })
  }

  estaTocado({ idUuid }: Articulo): boolean {
    return idUuid in this.f.datos.escritos
  }

  /** How it stands with what is typed. */
  cuentaDe(articulo: Articulo, margenDeOtros = 0) {
    const costo = leerDinero(this.texto(articulo, 'costo')) ?? 0
    const precio = leerDinero(this.texto(articulo, 'precio')) ?? 0
    const margenObjetivo = articulo.margenObjetivo || margenDeOtros
    return {
      estado: estadoPrecio(margenObjetivo, costo, precio),
      margen: margenPrecio(costo, precio),
      sugerido: precioSugerido(costo, margenObjetivo),
      perdida: precio > 0 ? perdidaPrecio(costo, precio) : 0,
      perdidaEmpaque: perdidaEmpaque(articulo, costo),
    }
  }

  /** Enter: the same figure of the next one. After the last the cursor stays. */
  bajar(articulo: Articulo, columna: ColumnaPrecio) {
    const { visibles } = this.lista
    this.ir(visibles[visibles.findIndex(({ idUuid }) => idUuid === articulo.idUuid) + 1], columna)
  }

  ir(articulo: Articulo | undefined, columna: ColumnaPrecio = 'precio') {
    if (articulo) this.destino = { uuid: articulo.idUuid, columna }
  }

  /** Wherever the cursor is: to the price of the product that has this code. Typed there, it would become a price. */
  async escanear(texto: string) {
    await cargarCodigos()
    const { codigo, exacto, articulos } = leerCodigo(texto)
    const [articulo, otro] = exacto ? articulos : []
    const { lista } = this
    if (articulo && !otro) {
      if (!lista.visibles.includes(articulo)) lista.buscar('')
      if (lista.visibles.includes(articulo)) return this.ir(articulo)
    }
    lista.buscar(codigo)
  }

  alLlegar() {
    this.destino = undefined
  }

  /** Those in view that have a cost, and no margin that they should leave. */
  get sinMargen(): number {
    return this.lista.visibles.filter(a => !a.margenObjetivo && a.precioCompra > 0).length
  }

  /**
   * Puts what would leave each its margin into the column, to be looked over and saved; `margenDeOtros` is for those that
   * have none of their own. What somebody has typed himself stays. Answers how many changed.
   */
  sugerir(margenDeOtros?: number): number {
    const escritos = { ...this.f.datos.escritos }
    let cuantos = 0
    for (const articulo of this.lista.visibles) {
      const { sugerido } = this.cuentaDe(articulo, margenDeOtros)
      if (!sugerido || sugerido === leerDinero(this.texto(articulo, 'precio'))) continue
      const { idUuid } = articulo
      const tecleado = escritos[idUuid]?.precio
      if (tecleado !== undefined && tecleado !== this.#sugeridos.get(idUuid)) continue
      this.#sugeridos.set(idUuid, sugerido.toFixed(2))
      escritos[idUuid] = conEscrito(articulo, escritos[idUuid], 'precio', sugerido.toFixed(2))
      cuantos++
    }
    if (cuantos) this.f.cambiar('escritos', escritos)
    return cuantos
  }

  get cuantos(): number {
    return Object.keys(this.f.datos.escritos).length
  }

  /** Products that are gone meanwhile have no price to be saved. */
  private get tocados(): { articulo: Articulo; escrito: Escrito }[] {
    return Object.entries(this.f.datos.escritos).flatMap(([uuid, escrito]) => {
      const articulo = buscar('ListaArticulos').porUuid(uuid)
      return articulo ? { articulo, escrito } : []
    })
  }

  private revisar(): Falla<Hoja> | undefined {
    for (const { articulo, escrito } of this.tocados) {
      const falla = fallaDeNumero(escrito.costo ?? '') ?? fallaDeNumero(escrito.precio ?? '')
      if (!falla) continue
      this.defecto = articulo.idUuid
      return { campo: 'escritos', titulo: articulo.nombre, mensaje: falla }
    }
    this.defecto = ''
    return undefined
  }

  private asentarTodos() {
    for (const { articulo } of this.tocados) for (const columna of COLUMNAS) this.asentar(articulo, columna)
  }

  /** They are in the catalogue now; what was typed meanwhile is still to be saved. */
  alGuardar() {
    const { tocados } = this
    this.f.reiniciar({ escritos: {} })
    for (const { articulo, escrito } of tocados)
      for (const columna of COLUMNAS) {
        const texto = escrito[columna]
        if (texto === undefined) continue
        this.escribir(articulo, columna, texto)
        this.asentar(articulo, columna)
      }
  }

  /** Somebody else has changed the same figures since they were typed over here: whoever saves last should know. */
  private async aceptaAjenos(): Promise<boolean> {
    const detalles = this.tocados.flatMap(({ articulo, escrito }) =>
      COLUMNAS.flatMap(columna => {
        const ahora = enLista(articulo, columna)
        const texto = escrito[columna]
        if (texto === undefined || ahora === escrito.antes[columna]) return []
        const [suyo, mio] = [ahora, texto].map(uno => formatearDinero(leerDinero(uno) ?? 0))
        return `${articulo.nombre}: ${columna} ya está en ${suyo}, tú escribiste ${mio}`
      }),
    )
    if (detalles.length === 0) return true
    return confirmar(
      'Alguien más cambió precios',
      'Mientras escribías, estos cambiaron en otra pantalla o en otra caja. ¿Valen los tuyos?',
      { confirmar: 'Guardar los míos', cancelar: 'Revisar', detalles },
    )
  }

  private async guardar(): Promise<number | undefined> {
    this.asentarTodos()
    if (!(await this.aceptaAjenos())) return undefined
    let pedidos = this.tocados.map(({ articulo, escrito: { costo = '', precio = '' } }) => {
      const { tasaIva } = articulo
      const cambios: CambiosArticulo = {
        precioCompra: leerCosto(costo, { costoConIva: true, tasaIva }),
        precioVenta: leerPrecio(precio, { conIva: true, tasaIva }),
      }
      return { visto: articulo, cambios }
    })
    const costos = pedidos.filter(({ cambios }) => cambios.precioCompra !== undefined)
    if (costos.length > 0) {
      const lineas = costos.slice(0, MUCHOS).map(({ visto }) => {
        const [antes, ahora] = [enLista(visto, 'costo'), this.texto(visto, 'costo')].map(leerDinero)
        return `${visto.nombre}: costo de ${formatearDinero(antes ?? 0)} a ${formatearDinero(ahora ?? 0)}`
      })
      if (costos.length > MUCHOS) lineas.push(`… y ${costos.length - MUCHOS} más`)
      if (!(await pedirPermiso('acc.inventario.cambio_costo', { lineas }))) {
        pedidos = pedidos.flatMap(({ visto, cambios: { precioVenta } }) =>
          precioVenta === undefined ? [] : { visto, cambios: { precioVenta } },
        )
        if (!pedidos.length || !(await confirmarSoloPrecios())) return undefined
      }
    }
    const gratis = pedidos.filter(({ cambios }) => cambios.precioVenta === 0).map(({ visto }) => visto.nombre)
    if (gratis.length > 0 && !(await confirmarSinPrecio(gratis.join(', '), { precioVenta: 0 })))
      return undefined
    const guardar = (unos: Readonly<typeof pedidos>) => obtenerServicioArticulos().actualizarArticulos(unos)
    if (pedidos.length > DE_UNA_VEZ)
      await ejecutarConProgreso('Guardando precios…', progreso => porPorciones(pedidos, progreso, guardar))
    else await guardar(pedidos)
    this.#guardados = pedidos.map(({ visto }) => visto.idUuid)
    return pedidos.length
  }

  /** Whole packages and larger quantities have prices of their own, which this sheet doesn't change: he hears which don't fit any more. */
  async corregirOtros(): Promise<void> {
    const lista = buscar('ListaArticulos')
    const otros = this.#guardados.flatMap(uuid => {
      const articulo = lista.porUuid(uuid)
      const faltas = articulo
        ? preciosDesfasados(articulo, { conCosto: seVeCosto(), gremio: preciosGremio(articulo) })
        : []
      return articulo && faltas.length ? { articulo, texto: `${articulo.nombre}: ${faltas.join('; ')}` } : []
    })
    if (!otros.length) return
    const detalles = otros.slice(0, MUCHOS).map(({ texto }) => texto)
    if (otros.length > MUCHOS) detalles.push(`… y ${otros.length - MUCHOS} más`)
    const corrige = await confirmar(
      'Otros precios ya no cuadran',
      'Lo que guardaste ya vale. Estos no cambian con él:',
      { confirmar: 'Corregir', cancelar: 'Dejar así', detalles },
    )
    if (!corrige) return
    for (const { articulo } of otros) {
      const actual = lista.porUuid(articulo.idUuid) ?? articulo
      if (!(await abrirFormularioArticulo({ articulo: actual, completo: true }))) return
    }
  }
}
