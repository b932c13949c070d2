import { makeObservable, observable, runInAction } from 'mobx'
import { CLAVE_SIN_CUENTA } from '#data/database/archivosBase'
import { exigirBase } from '#data/database/BaseLocal'
import { esUnico, nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import type { Cambios } from '#data/sync/Cambios'
import { diferencias } from '#data/sync/diferencias'
import { registrarOperacion } from '#data/sync/operaciones'
import { puedeEditarArticulos, tieneAlguno } from '#nav/access/permisos'
import { buscar, buscarOpcional, obtener } from '#registry'
import { cambioArticulo, edicion } from '../partesArticulo'
import { esGlobales, GLOBALES, normalizar } from './ArbolTaxonomia'
import { etiquetaDeNodo } from './clasificar'
import { numeroDeNodo, obtenerListaTaxonomia } from './ListaTaxonomia'
import { lugarEn, type NivelArbol, type NodoTaxonomia, nodoAFila, tablaDe } from './NodoTaxonomia'
import { delNivel, participio, TEXTOS } from './textosTaxonomia'

declare module '#registry' {
  interface Servicios {
    ServicioTaxonomia: ServicioTaxonomia
  }
}

/** Why the catalogue's order can't be changed so; its message is for the user. */
export class ErrorTaxonomia extends ErrorExplicado {}

export const CON_SUBGRUPOS = 'Primero convierte o elimina los subgrupos de este grupo'

interface DatosNodo {
  nombre: string
  /** Where it hangs; nothing for a department, and for a group of all departments. */
  padre?: NodoTaxonomia
  orden?: number
  permiteMultiples?: boolean
  /** Only of what must be one, whoever makes it first. */
  idUuid?: string
}

/** A record as it is to be from now on; without `ahora` it goes. */
interface Cambio {
  antes?: NodoTaxonomia
  ahora?: NodoTaxonomia
  /** Somebody wants it now: it is there again where another station has deleted what has its identity. */
  vuelve?: true
}

const VACIO = {
  nivel: 'departamento',
  en: {},
  orden: 0,
  oculto: false,
  permiteMultiples: false,
} as const

/** The same at every station of a business: two that make something while neither can hear the other make one. */
function identidadDe(nivel: NivelArbol, nombre: string, padre?: NodoTaxonomia): string {
  const { claveEmpresa = CLAVE_SIN_CUENTA } = buscar('BaseLocal')
  if (claveEmpresa === CLAVE_SIN_CUENTA) return nuevoUuid()
  return uuidDeNombre(
    ['tiendorapv', nivel, claveEmpresa, ...(padre ? [padre.idUuid] : []), normalizar(nombre)].join(':'),
  )
}

/** What once had that name has another one by now, or was deleted: this one is something else. */
async function identidadLibre(nivel: NivelArbol, nombre: string, padre?: NodoTaxonomia): Promise<string> {
  const idUuid = identidadDe(nivel, nombre, padre)
  const sql = 'SELECT 1 FROM sync_hecho WHERE tabla = ? AND id = ?'
  const [otro] = await exigirBase().consultar(sql, [tablaDe(nivel), idUuid])
  return otro ? nuevoUuid() : idUuid
}

/** The products of a department or category. */
export function articulosEn(nodo: NodoTaxonomia) {
  const numero = numeroDeNodo(nodo)
  return buscar('ListaArticulos').todos.filter(
    a => a.idDepartamento === numero || a.idCategoriaArticulo === numero,
  )
}

/** Gives products that only name their department its number, from a list of names and numbers. */
const NUMERAR = `UPDATE articulo_cache AS a SET json = json_set(a.json, '$.idDepartamento', n.value ->> 1)
  FROM json_each(?) n
  WHERE json_valid(a.json) AND a.json ->> '$.nombreDepartamento' = n.value ->> 0
    AND a.json ->> '$.idDepartamento' IS NULL`

/** Every change of departments, categories, groups and tags: on this device at once, in the cloud when it can. */
export class ServicioTaxonomia {
  /** Departments that products only name are records too. */
  completa = false
  private adopcion: Promise<void> | undefined

  constructor() {
    makeObservable(this, { completa: observable })
  }

  async crear(nivel: NivelArbol, { nombre, padre, orden = 0, permiteMultiples, idUuid }: DatosNodo) {
    const nuevo: NodoTaxonomia = {
      idUuid: idUuid ?? (await identidadLibre(nivel, nombre, padre)),
      nivel,
      nombre: nombre.trim(),
      en: lugarEn(nivel, padre),
      orden,
      oculto: false,
      permiteMultiples: nivel === 'grupo' && (permiteMultiples ?? true),
    }
    revisar(nuevo)
    await escribir([{ ahora: nuevo, vuelve: true }])
    return nuevo
  }

  /** `padre` given as null hangs a group in no department. The products of a category go where it goes. */
  async actualizar(
    nodo: NodoTaxonomia,
    {
      padre,
      ...datos
    }: Partial<Omit<DatosNodo, 'padre'>> & { padre?: NodoTaxonomia | null; oculto?: boolean },
  ): Promise<NodoTaxonomia> {
    const en = padre === undefined ? nodo.en : lugarEn(nodo.nivel, padre ?? undefined)
    const ahora = { ...nodo, ...datos, en, nombre: (datos.nombre ?? nodo.nombre).trim() }
    revisar(ahora, nodo)
    await escribir(
      [{ antes: nodo, ahora }, ...(padre === undefined ? [] : arrastrados(nodo, ahora))],
      nodo.nivel === 'categoria' && padre ? await llevarArticulos(nodo, padre) : undefined,
    )
    return ahora
  }

  /** Out of sight, until it is shown again. */
  ocultar = (nodo: NodoTaxonomia) => this.actualizar(nodo, { oculto: true })

  /**
   * For good. A subcategory or subgroup leaves its content to the place above, where no name stands twice by that; any other takes it
   * along.
   */
  async eliminar(nodo: NodoTaxonomia): Promise<void> {
    const seVan = seVaCon(nodo)
    const { arbol } = obtenerListaTaxonomia()
    const arriba = arbol.padre(nodo)
    const unidas = new Map<number, NodoTaxonomia>()
    const iguales = seVan.length || !arriba ? [] : fundirIguales(nodo, arriba, unidas)
    await escribir(
      [nodo, ...seVan].map((antes): Cambio => ({ antes })).concat(iguales),
      await cambiarEtiquetas(unidas),
    )
  }

  async convertirEnSubgrupo(grupo: NodoTaxonomia, destino: NodoTaxonomia): Promise<NodoTaxonomia> {
    if (!puedeSerSubgrupo(grupo, destino)) {
      throw new ErrorTaxonomia(CON_SUBGRUPOS)
    }
    return convertir(grupo, 'subgrupo', { padre: destino })
  }

  /** The new group stands beside the one that it was part of; `comoEra`: where and what it was before that. */
  convertirEnGrupo(
    subgrupo: NodoTaxonomia,
    comoEra?: Pick<DatosNodo, 'padre' | 'permiteMultiples'>,
  ): Promise<NodoTaxonomia> {
    const { arbol } = obtenerListaTaxonomia()
    const grupo = arbol.arriba(subgrupo, 'grupo')
    return convertir(subgrupo, 'grupo', {
      padre: grupo && arbol.padre(grupo),
      permiteMultiples: grupo?.permiteMultiples,
      ...comoEra,
    })
  }

  /** Products of other programs may only name their department: it becomes a record, the same at every station. */
  adoptarDepartamentos(): Promise<void> {
    this.adopcion ??= this.adoptar()
      .catch(traza =>
        buscarOpcional('ConsolaSistema')?.logError({
          fuente: 'Productos',
          mensaje: 'No se pudieron registrar los departamentos que nombran los artículos',
          traza,
        }),
      )
      .finally(() => {
        this.adopcion = undefined
        runInAction(() => {
          this.completa = true
        })
      })
    return this.adopcion
  }

  private async adoptar(): Promise<void> {
    const articulos = buscar('ListaArticulos')
    await Promise.all([obtenerListaTaxonomia().carga, articulos.carga])
    const sueltos = new Set<string>()
    for (const { idDepartamento, nombreDepartamento: nombre = '' } of articulos.todos)
      if (idDepartamento === undefined && nombre.trim()) sueltos.add(nombre)
    if (!sueltos.size || !puedeOrdenar()) return
    const nuevos = new Map<string, NodoTaxonomia>()
    for (const nombre of sueltos) {
      const clave = normalizar(nombre)
      nuevos.set(clave, { ...VACIO, idUuid: identidadDe('departamento', nombre), nombre: nombre.trim() })
    }
    const numeros = Array.from(sueltos, nombre => [nombre, numeroDeNodo(nuevos.get(normalizar(nombre))!)])
    const cambios = Array.from(nuevos.values(), ahora => ({ ahora }))
    // The list has them by their names already: nobody needs to be told.
    await escribir(cambios, {
      enEquipo: tx => tx.sql({ sql: NUMERAR, args: [JSON.stringify(numeros)] }),
      filas: [],
    })
  }

  /**
   * The group for tags of a whole department, category or subcategory; made when it is first needed, and the same one
   * wherever that is.
   */
  async globalesDe(lugar: NodoTaxonomia): Promise<NodoTaxonomia> {
    const hay = obtenerListaTaxonomia().arbol.globales(lugar)
    const idUuid = uuidDeNombre(`tiendorapv:globales:${lugar.idUuid}`)
    return hay ?? this.crear('grupo', { nombre: GLOBALES, padre: lugar, orden: 9999, idUuid })
  }
}

export const obtenerServicioTaxonomia = (): ServicioTaxonomia =>
  obtener('ServicioTaxonomia', () => new ServicioTaxonomia())

/** What is deleted together with a record. */
export function seVaCon(nodo: NodoTaxonomia): NodoTaxonomia[] {
  return nodo.nivel === 'subcategoria' || nodo.nivel === 'subgrupo'
    ? []
    : obtenerListaTaxonomia().arbol.bajo(nodo)
}

export function puedeSerSubgrupo(grupo: NodoTaxonomia, destino: NodoTaxonomia): boolean {
  return (
    destino.nivel === 'grupo' &&
    destino.idUuid !== grupo.idUuid &&
    !esGlobales(destino) &&
    !esGlobales(grupo) &&
    !grupo.oculto &&
    !destino.oculto &&
    obtenerListaTaxonomia().arbol.de(grupo, 'subgrupo').length === 0
  )
}

async function convertir(
  nodo: NodoTaxonomia,
  nivel: 'grupo' | 'subgrupo',
  { padre, permiteMultiples = false }: Pick<DatosNodo, 'padre' | 'permiteMultiples'>,
) {
  const { arbol } = obtenerListaTaxonomia()
  const nuevo: NodoTaxonomia = {
    ...nodo,
    idUuid: nuevoUuid(),
    nivel,
    en: lugarEn(nivel, padre),
    // Of a subgroup the group that it is part of says so.
    permiteMultiples,
  }
  revisar(nuevo)
  const etiquetas = arbol.de(nodo, 'etiqueta')
  await escribir([
    { ahora: nuevo },
    ...etiquetas.map(antes => ({ antes, ahora: { ...antes, en: lugarEn('etiqueta', nuevo) } })),
    { antes: nodo },
  ])
  return nuevo
}

function revisar(nodo: NodoTaxonomia, antes?: NodoTaxonomia) {
  // Of two that have one name already, either can be hidden.
  const seQueda = nodo.nombre === antes?.nombre && nodo.en === antes.en
  const repetido = seQueda ? undefined : TEXTOS[nodo.nivel].repetido
  if (!nodo.nombre) throw new ErrorTaxonomia(`Escribe el nombre ${delNivel(nodo.nivel)}`)
  const otro = repetido && obtenerListaTaxonomia().arbol.repetido(nodo)
  // Whoever looks for it where he is finds nothing.
  const donde = `Está ${participio(nodo.nivel, 'ocult')}, y se muestra otra vez en «Etiquetas de artículos».`
  if (otro) throw new ErrorTaxonomia(otro.oculto ? `${repetido}. ${donde}` : repetido)
}

/**
 * What has a namesake in the place to which it comes becomes that one: tags with their products, which `unidas` tells by their
 * numbers, groups with all that hangs in them.
 */
function fundirIguales(
  de: NodoTaxonomia,
  en: NodoTaxonomia,
  unidas: Map<number, NodoTaxonomia>,
  yaSube = true,
): Cambio[] {
  const { arbol } = obtenerListaTaxonomia()
  return arbol.de(de).flatMap(hijo => {
    const igual = arbol
      .de(en, hijo.nivel)
      .find(otro => otro !== hijo && !otro.oculto && normalizar(otro.nombre) === normalizar(hijo.nombre))
    if (!igual) {
      const ahora = { ...hijo, en: lugarEn(hijo.nivel, en) }
      return yaSube ? [] : [{ antes: hijo, ahora }, ...arrastrados(hijo, ahora)]
    }
    if (hijo.nivel === 'etiqueta') unidas.set(numeroDeNodo(hijo), igual)
    return [{ antes: hijo }, ...fundirIguales(hijo, igual, unidas, false)]
  })
}

/** Products get those tags in place of the ones that they had. */
async function cambiarEtiquetas(unidas: ReadonlyMap<number, NodoTaxonomia>) {
  if (!unidas.size) return undefined
  const articulos = buscar('ListaArticulos')
  await articulos.carga
  const { arbol } = obtenerListaTaxonomia()
  return unirPartes(
    articulos.todos.flatMap(articulo => {
      if (!articulo.etiquetas.some(({ idEtiqueta }) => unidas.has(idEtiqueta))) return []
      const nuevas = articulo.etiquetas.map(una => {
        const otra = unidas.get(una.idEtiqueta)
        return otra ? etiquetaDeNodo(otra, arbol) : una
      })
      const etiquetas = [...new Map(nuevas.map(una => [una.idEtiqueta, una])).values()]
      return edicion(articulo, { ...articulo, etiquetas }) ?? []
    }),
  )
}

/** What hangs below names all places above it, so it changes with them. */
function arrastrados(antes: NodoTaxonomia, ahora: NodoTaxonomia): Cambio[] {
  return obtenerListaTaxonomia()
    .arbol.de(antes)
    .flatMap(hijo => {
      const nuevo = { ...hijo, en: { ...hijo.en, ...lugarEn(hijo.nivel, ahora) } }
      const mismo = JSON.stringify(nuevo.en) === JSON.stringify(hijo.en)
      return mismo ? [] : [{ antes: hijo, ahora: nuevo }, ...arrastrados(hijo, nuevo)]
    })
}

async function llevarArticulos(categoria: NodoTaxonomia, { idUuid, nombre }: NodoTaxonomia) {
  await buscar('ListaArticulos').carga
  const lugar = { idDepartamento: numeroDeNodo({ idUuid }), nombreDepartamento: nombre }
  return unirPartes(articulosEn(categoria).flatMap(articulo => cambioArticulo(articulo, lugar) ?? []))
}

const PERMISOS = ['pag.articulos.menu', 'pag.articulos.departamentos']

const puedeOrdenar = () => puedeEditarArticulos() || tieneAlguno(PERMISOS)

async function escribir(cambios: readonly Cambio[], ademas?: ParteOperacion) {
  if (!puedeOrdenar()) {
    throw new ErrorTaxonomia('No tienes permiso para cambiar departamentos y etiquetas.')
  }
  const borrado_en = isoUtc()
  const [{ antes, ahora } = {}] = cambios
  const primero = (ahora ?? antes)!
  await registrarOperacion({
    tipo: 'catalogo.orden',
    descripcion: `${TEXTOS[primero.nivel].etiqueta} ${primero.nombre}`,
    enEquipo: tx => {
      // Rows that are there already follow by themselves.
      for (const { antes, ahora } of cambios) if (ahora && !antes) guardarNueva(tx, ahora)
      ademas?.enEquipo(tx)
    },
    filas: [
      ...cambios.map(({ antes, ahora, vuelve }) => {
        const { nivel, idUuid: id } = (ahora ?? antes)!
        const campos = ahora ? columnasNuevas(ahora, antes, vuelve && !esUnico(id)) : { borrado_en }
        return { tabla: tablaDe(nivel), id, campos }
      }),
      ...(ademas?.filas ?? []),
    ],
  })
}

/** For the cloud: only what changed, and of a new record only what tells something. */
function columnasNuevas(ahora: NodoTaxonomia, antes?: NodoTaxonomia, vuelve = false) {
  if (antes) return diferencias(nodoAFila(antes), nodoAFila(ahora))
  const conValor = Object.entries(nodoAFila(ahora)).filter(
    ([columna, v]) => v !== null && columna !== 'activo',
  )
  return { ...Object.fromEntries(conValor), ...(vuelve && { borrado_en: null }) }
}

function guardarNueva(tx: Cambios, nodo: NodoTaxonomia) {
  const { idUuid: id, nivel } = nodo
  const json = JSON.stringify({ id, ...nodoAFila(nodo) })
  tx.guardar('sync_hecho', { tabla: tablaDe(nivel), id, json, updatedAt: isoLocal() })
}
