import type { Articulo } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { anaquelDe } from '#business/article/ubicacion'
import { nombreConVariante } from '#business/article/VarianteProducto'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { parteMovida, uuidMovimiento } from '#business/goods/moverMercancia'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { redondear3 } from '#data/database/valores'
import { stockDeSucursal } from '#data/ledger/existencias'
import { describir } from '#data/records/columna'
import { unirPartes } from '#data/records/Registros'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import type { Cambios } from '#data/sync/Cambios'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { cargarClaves, nombreConClave } from '#features/autoparts/nombreConClave'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscar, buscarOpcional, obtener } from '#registry'
import { esDeDepartamento } from '../departamentos'
import { articuloContado, COLUMNAS, type Conteo, diferenciaConteo, type LineaConteo } from './Conteo'
import { repartirEnConteo } from './lotesDelConteo'

declare module '#registry' {
  interface Servicios {
    ListaConteos: ListaConteos
  }
}

const FOTO = 'conteo.foto'
const CONTADO = 'conteo.contado'
const MOTIVO = 'CONTEO'

export const CONTEO_CERRADO = 'El conteo ya no está abierto'

/** As the count found it when it began. */
type LineaGuardada = Omit<LineaConteo, 'stockInicial' | 'stockContado'>

/** By product. */
export type SeriesHalladas = ReadonlyMap<string, readonly string[]>

interface Contado {
  articulo: string
  cantidad: number
  /** What the system knew when it was counted: the shop goes on selling meanwhile. */
  stock: number | null
  /** Those corrections of this product that were known then: they came here in any order. */
  previa: string | null
}

/**
 * Whoever counted without knowing of another one's correction found the same gap: theirs is the same row, and counts
 * once.
 */
const idCorreccion = ({ articulo, previa }: Contado, idSucursal: string) =>
  uuidDeNombre(
    `conteo:${articulo}:${previa ?? ''}${idSucursal && idSucursal !== MATRIZ ? `:${idSucursal}` : ''}`,
  )

/** Each size is counted by itself, and what there is of the product beyond them. */
function lineasDe(articulo: Articulo): LineaGuardada[] {
  const { idUuid, sku, codigoBarras, ubicacion, permiteDecimales, stock, precioCompra = 0 } = articulo
  const nombre = nombreConClave(articulo)
  const linea = {
    idUuid,
    nombreArticulo: nombre,
    sku,
    codigoBarras,
    ubicacion,
    precioCompra,
    permiteDecimales,
    stockSistema: stock,
  }
  const variantes = moduloEnUso('variantes') ? obtenerListaVariantes().deArticulo(idUuid) : []
  if (!variantes.length) return [linea]
  const deNinguna = redondear3(stock - variantes.reduce((suma, variante) => suma + variante.stock, 0))
  return [
    ...variantes.map(variante => ({
      ...linea,
      idUuid: variante.idUuid,
      articulo: idUuid,
      nombreArticulo: nombreConVariante(nombre, variante),
      sku: variante.sku || sku,
      codigoBarras: variante.codigoBarras || codigoBarras,
      precioCompra: variante.costo ?? precioCompra,
      stockSistema: variante.stock,
    })),
    ...(deNinguna
      ? [
          {
            ...linea,
            nombreArticulo: `${nombre} (sin talla)`,
            tallas: variantes.map(variante => variante.idUuid),
            stockSistema: deNinguna,
          },
        ]
      : []),
  ]
}

/**
 * The counts of this device. The stock that a count begins with is kept whole and never written again; each counted
 * quantity is a row of its own, so that a scan costs the same in a shop of ten articles and of 50,000.
 */
export class ListaConteos extends RegistrosEquipo<Conteo> {
  /** Whoever closes it meanwhile gets the same answer. */
  private readonly cierres = new Map<string, Promise<number>>()

  constructor() {
    super({
      tipo: 'conteo',
      titulo: 'Conteo',
      nombre: ({ idConteo }) => `Conteo #${idConteo}`,
      ...describir(COLUMNAS),
    })
  }

  /** Takes the stock of this moment, of all goods or of one department or shelf. */
  async crear(nombreDepartamento: string, observaciones: string, anaquel = ''): Promise<Conteo> {
    await Promise.all([
      this.carga,
      buscar('ListaArticulos').carga,
      cargarClaves(),
      moduloEnUso('variantes') && obtenerListaVariantes().carga,
    ])
    const lineas = buscar('ListaArticulos')
      .todos.filter(
        articulo =>
          !articulo.esServicio &&
          esDeDepartamento(articulo, nombreDepartamento) &&
          (!anaquel || anaquelDe(articulo.ubicacion) === anaquel),
      )
      .flatMap(lineasDe)
    const conteo: Conteo = {
      idUuid: nuevoUuid(),
      idConteo: Math.max(0, ...this.todos.map(({ idConteo }) => idConteo)) + 1,
      estado: 'ABIERTO',
      observaciones,
      usuario: nombreUsuario(),
      nombreDepartamento,
      anaquel,
      idSucursal: idSucursalActual() ?? '',
      creadoEn: new Date(),
      totalLineas: lineas.length,
      contados: 0,
      conDiferencia: 0,
      conHoja: false,
      desconocidos: [],
    }
    const { enEquipo } = this.cambio(conteo)!
    await guardarEnEquipo(tx => {
      enEquipo(tx)
      poner(tx, FOTO, conteo.idUuid, lineas)
    })
    return conteo
  }

  /** What there was, with what has been counted so far. */
  async leerLineas({ idUuid }: Conteo): Promise<LineaConteo[]> {
    const base = exigirBase()
    const [foto] = await base.consultar<{ json: string }>(
      'SELECT json FROM registros_locales WHERE tipo = ? AND id = ?',
      [FOTO, idUuid],
    )
    if (!foto) throw new Error('Este conteo no está en este equipo')
    const contados = new Map((await leerContados(idUuid)).map(contado => [contado.articulo, contado]))
    return (JSON.parse(foto.json) as LineaGuardada[]).map(linea => {
      const contado = contados.get(linea.idUuid)
      return {
        ...linea,
        stockInicial: linea.stockSistema,
        stockSistema: contado?.stock ?? linea.stockSistema,
        stockContado: contado?.cantidad,
      }
    })
  }

  /**
   * Keeps how many there are. `cuentas` is how the count stands with it. The shop goes on selling: what is counted at the
   * shelf is compared with the stock of this moment, what is copied from the sheet with that of the beginning.
   */
  async contar(
    { idUuid }: Conteo,
    linea: string | Pick<LineaConteo, 'idUuid' | 'articulo' | 'tallas'>,
    cantidad: number,
    cuentas: Pick<Conteo, 'contados' | 'conDiferencia'>,
    { deHoja = false } = {},
  ): Promise<void> {
    const conteo = this.porUuid(idUuid)
    if (conteo?.estado !== 'ABIERTO') throw new Error(CONTEO_CERRADO)
    const { enEquipo } = this.cambio({ ...conteo, ...cuentas }, conteo) ?? { enEquipo: () => {} }
    const { creadoEn, idSucursal } = conteo
    const hasta = deHoja && creadoEn ? isoUtc(creadoEn) : 'Z'
    const contada = typeof linea === 'string' ? { idUuid: linea } : linea
    const clave = contada.idUuid
    const cuenta = contada.articulo ? 'variante' : 'articulo'
    const reparto = buscarOpcional('ListaSucursales')?.repartoDe(idSucursal || MATRIZ)
    const hay = stockDeSucursal('?', reparto, cuenta)
    const deTallas = stockDeSucursal('t.value', reparto, 'variante')
    await guardarEnEquipo(tx => {
      const ahora = isoLocal()
      tx.sql({
        sql: `INSERT OR REPLACE INTO registros_locales (tipo, id, json, creadoEn, updatedAt) SELECT ?, ?, json_object(
            'cantidad', ?,
            'stock', iif(?, NULL, ROUND(COALESCE(${hay.sql}, 0)
              - COALESCE((SELECT SUM(${deTallas.sql}) FROM json_each(?) t), 0), 6)),
            'previa', (SELECT group_concat(id) FROM (SELECT id FROM libro
              WHERE de = ? AND cuenta = '${cuenta}' AND motivo = '${MOTIVO}' AND fecha < ? AND COALESCE(sucursal, ?) = ?
              ORDER BY id))), ?, ?`,
        args: [
          ...[CONTADO, `${idUuid}/${clave}`, cantidad, Number(deHoja)],
          ...[...hay.args, clave, ...deTallas.args, JSON.stringify(contada.tallas ?? [])],
          ...[clave, hasta, MATRIZ, idSucursal || MATRIZ, ahora, ahora],
        ],
      })
      enEquipo(tx)
    })
  }

  async anotarHoja(conteo: Conteo): Promise<void> {
    if (conteo.estado === 'ABIERTO' && !conteo.conHoja)
      await this.guardar({ ...conteo, conHoja: true }, conteo)
  }

  /**
   * Puts the stock right wherever something else was counted than there should have been, and ends the count. The answer
   * is how many products that were. Each correction has an identity of its own: done twice it counts once. `series` are the
   * numbers that were found of each line of which they are known.
   */
  cerrar({ idUuid }: Conteo, series: SeriesHalladas = new Map()): Promise<number> {
    const cierre =
      this.cierres.get(idUuid) ?? this.ajustar(idUuid, series).finally(() => this.cierres.delete(idUuid))
    this.cierres.set(idUuid, cierre)
    return cierre
  }

  private async ajustar(idUuid: string, series: SeriesHalladas): Promise<number> {
    const lineas = (await this.leerLineas({ idUuid } as Conteo)).filter(linea => diferenciaConteo(linea))
    const conteo = this.porUuid(idUuid)
    if (conteo?.estado !== 'ABIERTO') return 0
    const contados = new Map((await leerContados(idUuid)).map(contado => [contado.articulo, contado]))
    const { enEquipo } = this.cambio({ ...conteo, estado: 'CERRADO', cerradoEn: new Date() }, conteo)!
    const sucursal = conteo.idSucursal || MATRIZ
    const uniones = obtenerUniones()
    await uniones.carga
    const diferencias = lineas.map(linea => ({
      articulo: uniones.quedaDe(articuloContado(linea)),
      variante: linea.articulo && uniones.quedaDe(linea.idUuid),
      cantidad: diferenciaConteo(linea)!,
    }))
    const partes = await repartirEnConteo(diferencias, sucursal)
    await registrarOperacion({
      uuid: idUuid,
      registro: idUuid,
      tipo: 'inventario.conteo',
      descripcion: `Conteo #${conteo.idConteo}`,
      ...unirPartes([
        { enEquipo, filas: [] },
        parteMovida(
          lineas.flatMap((linea, i) => {
            const uuid = idCorreccion(contados.get(linea.idUuid)!, conteo.idSucursal)
            return partes[i]!.map(({ costo = linea.precioCompra || undefined, ...parte }, lugar) => ({
              ...diferencias[i]!,
              ...parte,
              costo,
              sucursal,
              uuid: lugar ? uuidMovimiento(uuid, lugar) : uuid,
            }))
          }),
          { documento: idUuid, motivo: MOTIVO, nota: `Conteo #${conteo.idConteo}` },
        ),
        ...[...series].flatMap(([articulo, halladas]) =>
          obtenerSeries().dejarSolo(uniones.quedaDe(articulo), halladas, { documento: idUuid, sucursal }),
        ),
      ]),
    })
    return lineas.length
  }
}

/** Made when somebody first counts. */
export const obtenerConteos = () => obtener('ListaConteos', () => new ListaConteos())

const leerContados = (conteo: string) =>
  exigirBase().consultar<Contado & FilaSql>(
    `SELECT substr(id, ${conteo.length + 2}) articulo, COALESCE(json ->> '$.cantidad', json ->> '$') cantidad,
       json ->> '$.stock' stock, json ->> '$.previa' previa
     FROM registros_locales WHERE tipo = ? AND id > ? AND id < ?`,
    [CONTADO, `${conteo}/`, `${conteo}0`],
  )

function poner(tx: Cambios, tipo: string, id: string, valor: unknown) {
  const ahora = isoLocal()
  tx.guardar('registros_locales', {
    tipo,
    id,
    json: JSON.stringify(valor),
    creadoEn: ahora,
    updatedAt: ahora,
  })
}
