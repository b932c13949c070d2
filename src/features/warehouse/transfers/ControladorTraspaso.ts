/*
 * Holds a transfer between two branches while it is filled in, checks it and saves it as one
 * operation. The form owns origin, destination and lines; `renglones` reads and writes those same
 * lines, and the stock per branch is read beside them whenever their articles change. `empezar`
 * and `surtir` fill the form. Saving reads the stock again, has the quantities confirmed, splits
 * the lines into batches and records the moves under the form's id, so that a repeated save finds
 * what was already done.
 */
import { compareShallow, makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { ajusteRegistrado, lineasRegistradas } from '#business/goods/ajusteRegistrado'
import { apartadasDe } from '#business/goods/apartadas'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { repartirEnLotes } from '#business/goods/Lote'
import { nuevoUuid } from '#data/database/ids'
import { leerRealFlexible, redondear3 } from '#data/database/valores'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { exigirMismasLineas } from '#data/records/ErrorGuardadoDistinto'
import { registrarOperacion } from '#data/sync/operaciones'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { Renglones } from '#features/catalogue/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { contar } from '#ui/lists/NombreRegistros'
import { completarRenglones, type RenglonMovido } from '../completarRenglones'
import { esDeDepartamento } from '../departamentos'
import { confirmarSalida } from '../excedidos'
import type { Surtido } from './elegirSurtido'
import { moverEntreSucursales } from './moverEntreSucursales'

/**
 * Lookups over stock that was read beforehand; they answer for the branch passed in, so a change
 * of origin needs no new reading.
 */
interface Existencias {
  deArticulo: (articulo: string, sucursal: string) => number
  deTalla: (talla: string, sucursal: string) => number
}

/** So many lines are saved while somebody waits for it. */
const CABEN = 4000

interface DatosTraspaso {
  origen: string
  destino: string
  lineas: readonly RenglonMovido[]
}

/** Goods on their way from one shop of the business to another. */
export class ControladorTraspaso {
  readonly f = new Formulario<DatosTraspaso, string>(
    { origen: '', destino: '', lineas: [] },
    {
      revisar: datos => this.revisar(datos),
      completar: () => this.completar(),
      // The id comes from the form and becomes that of the operation, which is what lets a second
      // attempt recognise the first.
      guardar: (datos, uuid) => this.guardar(datos, uuid),
      yaGuardado: ajusteRegistrado,
      alFallar: 'No se pudo traspasar: inténtalo otra vez',
    },
  )
  readonly renglones = new Renglones<RenglonMovido>({
    conVariantes: true,
    // The lines live in the form alone. A copy here could differ from what is checked and saved.
    leer: () => this.f.datos.lineas,
    poner: lineas => this.f.cambiar('lineas', lineas),
  })

  /**
   * Undefined until the first reading is done, so that a line can tell "not known yet" from a
   * stock of 0. It is replaced as a whole, which is why a reference is enough to observe.
   */
  private existencias: Existencias | undefined
  readonly #soltar: () => void

  constructor() {
    makeAutoObservable<this, 'existencias'>(
      this,
      { f: false, renglones: false, existencias: observableRef },
      { autoBind: true },
    )
    // The mapping makes a new array each time, so without the shallow comparison a mere change of
    // quantity would read the stock again. It does run anew when a line's article is added,
    // removed or replaced in the list of articles.
    this.#soltar = reaction(
      () => this.articulos.map(uuid => buscar('ListaArticulos').porUuid(uuid)),
      // Without them a line only says less; what leaves is looked up when it is saved.
      () => void this.leerExistencias().catch(() => {}),
      { equals: compareShallow, fireImmediately: true },
    )
  }

  alCerrar() {
    // The reaction watches the shared list of articles and would go on reading stock for a closed
    // page.
    this.#soltar()
  }

  private async leerExistencias() {
    const deArticulo = await existenciasPorSucursal(this.articulos)
    // Sizes have stock of their own, so those of all articles in the lines are read too, not just
    // the sizes chosen.
    const tallas = this.articulos.flatMap(uuid => obtenerListaVariantes().deArticulo(uuid))
    const deTalla = await existenciasPorSucursal(
      tallas.map(({ idUuid }) => idUuid),
      'variante',
    )
    // Both lookups are set together after the waits, so no line sees new article stock beside old
    // stock of sizes.
    runInAction(() => {
      this.existencias = { deArticulo, deTalla }
    })
  }

  private get articulos(): string[] {
    return this.renglones.todos.flatMap(({ articulo = [] }) => articulo)
  }

  /** What there is of a line where its goods leave from. */
  hayEnOrigen({ articulo = '', variante }: RenglonMovido): number | undefined {
    // A line with a size answers for that size alone and never falls back on the whole article,
    // which would promise pieces of other sizes.
    const { origen } = this.f.datos
    return variante
      ? this.existencias?.deTalla(variante, origen)
      : this.existencias?.deArticulo(articulo, origen)
  }

  /** What of that lies there for a customer. */
  apartadasEnOrigen({ articulo = '', variante }: RenglonMovido) {
    return apartadasDe(articulo, { variante, sucursal: this.f.datos.origen })
  }

  /** From a branch that was closed goods still come home; nothing is sent there. */
  get sucursales() {
    const { cargada, sucursales, activas } = buscar('ListaSucursales')
    return cargada ? { origenes: sucursales, destinos: activas } : undefined
  }

  /** With what another page named; what was half done goes on instead. Goods leave from where this till stands, or come there. */
  async empezar({ producto = '', origen, destino, cantidad }: Record<string, string>) {
    const lista = buscar('ListaSucursales')
    await Promise.all([lista.carga, buscar('ListaArticulos').carga])
    const { aqui, activas } = lista
    // Without an origin, goods go from here to the first other active branch. With another branch
    // as origin, `aqui` is first in the search, so they come here. An empty destination is left
    // where no other branch exists, and `revisar` then asks for one.
    const desde = origen ?? aqui.idUuid
    const hacia = [aqui, ...activas].find(({ idUuid }) => idUuid !== desde)?.idUuid
    const articulo = buscar('ListaArticulos').porUuid(producto)
    runInAction(() => {
      const { completar } = this.f
      completar('origen', desde)
      completar('destino', destino ?? hacia ?? '')
      // A product that isn't found adds no line. A missing or unreadable quantity counts as 1.
      if (articulo)
        completar('lineas', [
          {
            clave: nuevoUuid(),
            articulo: articulo.idUuid,
            nombre: articulo.nombre,
            cantidad: leerRealFlexible(cantidad) ?? 1,
          },
        ])
    })
  }

  /**
   * Adds what there is where the goods leave from, as far as it fits, and answers how many products that would be. What stands
   * there already keeps its quantity. Whoever does it again after saving goes on with those that the other branch lacks.
   */
  async surtir({ departamento, parte }: Surtido): Promise<number> {
    const articulos = buscar('ListaArticulos').todos.filter(
      articulo => !articulo.esServicio && esDeDepartamento(articulo, departamento),
    )
    const hay = await existenciasPorSucursal(articulos.map(({ idUuid }) => idUuid))
    const tallas = moduloEnUso('variantes') ? obtenerListaVariantes() : undefined
    await tallas?.carga
    const deTalla = await existenciasPorSucursal(tallas?.todos.map(({ idUuid }) => idUuid) ?? [], 'variante')
    // Read after the waits, so that what somebody changed in the form meanwhile is kept.
    const { lineas, origen, destino } = this.f.datos
    // Goes by article, not by size: one size in the lines keeps the other sizes of that article
    // from being added.
    const puestos = new Set(lineas.map(({ articulo }) => articulo))
    const nuevas = articulos.flatMap(({ idUuid, nombre, permiteDecimales }) => {
      if (puestos.has(idUuid)) return []
      const suyas = tallas?.deArticulo(idUuid) ?? []
      const partes = suyas.length
        ? suyas.map(talla => ({ variante: talla.idUuid, piezas: deTalla(talla.idUuid, origen) }))
        : [{ variante: undefined, piezas: hay(idUuid, origen) }]
      return partes.flatMap(({ variante, piezas }) => {
        // Half of 5 pieces is 2, or 2.5 where decimals are allowed. Rounding down never sends more
        // than there is; what comes to 0 or less, as with negative stock, gets no line.
        const cantidad = permiteDecimales ? redondear3(piezas * parte) : Math.floor(piezas * parte)
        return cantidad > 0 ? { clave: nuevoUuid(), articulo: idUuid, variante, nombre, cantidad } : []
      })
    })
    const caben = CABEN - lineas.length
    // With 1000 lines there, 3000 more fit. When whole stocks go, what was sent is gone from the
    // origin and doesn't turn up next time. With a share, the rest still lies there, so just what
    // the destination has none of is taken; otherwise the same first products would come up again.
    const van =
      nuevas.length > caben
        ? nuevas.filter(({ articulo }) => parte === 1 || hay(articulo, destino) <= 0).slice(0, caben)
        : nuevas
    this.f.cambiar('lineas', [...lineas, ...van])
    // Counts what was found, not what was added, so the caller can tell that some had to wait.
    return nuevas.length
  }

  private completar(): Promise<boolean> {
    return completarRenglones(this.renglones)
  }

  private revisar({ origen, destino }: DatosTraspaso): Falla<DatosTraspaso> | undefined {
    const falta = (campo: keyof DatosTraspaso, mensaje: string) => ({ campo, mensaje, titulo: 'Traspasos' })
    const { todos, falta: defecto } = this.renglones
    // Until the branches are loaded both lists are empty, so the check stops at the origin instead
    // of letting an unknown branch through.
    const { origenes = [], destinos = [] } = this.sucursales ?? {}
    // Somebody may have closed one since it was chosen.
    if (!origenes.some(({ idUuid }) => idUuid === origen)) return falta('origen', 'Elige de dónde sale')
    if (!destinos.some(({ idUuid }) => idUuid === destino)) return falta('destino', 'Elige a dónde va')
    if (origen === destino) return falta('destino', 'Elige origen y destino distintos')
    if (!todos.length) return falta('lineas', 'Producto y cantidad válidos')
    if (defecto) return falta('lineas', defecto)
  }

  private async guardar({ origen, destino, lineas }: DatosTraspaso, id: string): Promise<string | undefined> {
    // Out of which batches they went isn't what it would be now.
    const hechas = await lineasRegistradas(id)
    if (hechas.length) {
      // An earlier attempt got through, so nothing is moved again. Its lines with a quantity above
      // 0 are held against those of the form before its id is given back as the result.
      exigirMismasLineas(
        hechas.filter(({ cantidad }) => cantidad > 0),
        lineas.map(({ articulo = '', cantidad }) => ({ idArticulo: articulo, cantidad })),
      )
      return id
    }
    // Stock may have changed since the lines were filled in. Unlike in the reaction, a failed
    // reading isn't swallowed here and ends the saving.
    await this.leerExistencias()
    // Unknown stock counts as 0 for this question. Undefined tells the form that nothing was
    // saved.
    if (!(await confirmarSalida(this.renglones, linea => this.hayEnOrigen(linea) ?? 0))) return undefined
    const partes = await obtenerLotes().partesEn(
      lineas.map(({ articulo = '', variante }) => ({ articulo, variante })),
      origen,
    )
    // One split per article and size, shared by the lines. With a fresh one for each line, two
    // lines of the same article would both draw on the same pieces of a batch.
    const repartos = new Map<string, ReturnType<typeof repartirEnLotes>>()
    const tomar = (articulo: string, variante = '') => {
      const clave = `${articulo} ${variante}`
      const reparto = repartos.get(clave) ?? repartirEnLotes(partes(articulo, variante))
      repartos.set(clave, reparto)
      return reparto
    }
    // A line of 5 that takes 3 from one batch and 2 from another becomes two moves. Numbers
    // repeated on both would be moved twice.
    const enCamino = lineas.flatMap(({ articulo = '', variante, cantidad, series }) =>
      tomar(
        articulo,
        variante,
      )(cantidad).map((parte, i) => ({
        articulo,
        variante,
        ...parte,
        // All numbers go with the first part.
        series: i ? undefined : series,
      })),
    )
    // The moves are prepared before the operation is recorded, as they are part of what is passed
    // to it. The description counts the lines as entered, not the parts by batch.
    return registrarOperacion({
      uuid: id,
      tipo: 'inventario.traspaso',
      descripcion: `Traspaso de ${contar(lineas.length, ['artículo', 'artículos'])}`,
      ...(await moverEntreSucursales(enCamino, { documento: id, origen, destino })),
    })
  }
}
