import { sha256 } from '@noble/hashes/sha2.js'
import { avalarLoDeAqui } from '#data/access/avalarAjustes'
import { CLAVE_SIN_CUENTA, mismaClaveEmpresa } from '#data/database/archivosBase'
import { exigirBase } from '#data/database/BaseLocal'
import { yaReparada } from '#data/database/duplicados'
import { textoSql } from '#data/database/empacado'
import { enTurno } from '#data/database/enTurno'
import { esquema, esquemaDe } from '#data/database/esquema'
import { ponerUniones } from '#data/database/esquemaUniones'
import { hayTrabajo } from '#data/database/hayTrabajo'
import { COMUN } from '#data/database/ids'
import { leerObjeto } from '#data/database/valores'
import { aBase64 } from '#data/secure/base64'
import type { BaseAbierta, Sentencia, ValorSql } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { ARCHIVO_NUEVO } from './archivoNuevo'
import { CortadorRespaldo, type FilaRespaldo } from './CortadorRespaldo'
import { type AlAvanzar, comprimir, descomprimir } from './comprimir'
import { apartarDeLaBase, empresaParaRespaldo, reponerEmpresa, TABLA_EMPRESA } from './empresaRespaldada'
import { mediosPorRespaldar, olvidarMedios } from './mediosRespaldados'
import { anotarOrigen, negocioDeOrigen } from './negocioDeOrigen'
import { APP, abrirSobre, cerrarSobre, ErrorRespaldoCifrado } from './sobreCifrado'

export interface ManifiestoRespaldo {
  app: string
  creadoEn: Date
  /** Rows of each table. */
  tablas: Record<string, number>
  huella: string
  /** Whose data they are; a file of before this was noted doesn't tell. */
  negocio: string
  /** The version of the tables in it; 0 in a file of before this was noted. */
  esquema: number
  /** Sales and quotes of all tills; a file of before this was noted only tells of those made on its device. */
  ventas: number
}

interface RespaldoAbierto {
  manifiesto: ManifiestoRespaldo
  /** The columns of each table that has rows. */
  columnas: ReadonlyMap<string, readonly string[]>
  /** Compressed JSON: rows are read from it when they are needed. */
  contenido: Uint8Array<ArrayBuffer>
}

export const CARACTERES_MINIMOS = 8
const filasJuntas = 2000

/**
 * What other rows give again, and how far this device got with the cloud: it has to ask anew for what came after the
 * backup.
 */
const SIN_RESPALDO = ['libro_sumas', 'libro_sucursales', 'libro_uniones', 'sync_estado', 'http_cache']

const codificador = new TextEncoder()

/** Everything that this device keeps of the open business, its photos and settings too, as a file that only the password opens. */
export async function cifrarRespaldoLocal(
  contrasena: string,
  alAvanzar?: AlAvanzar,
): Promise<Uint8Array<ArrayBuffer>> {
  if (contrasena.length < CARACTERES_MINIMOS)
    throw new Error(`La contraseña debe tener al menos ${CARACTERES_MINIMOS} caracteres`)
  return cerrarSobre(await comprimir(escribirRespaldo(exigirBase(), alAvanzar)), contrasena)
}

async function* escribirRespaldo(base: BaseAbierta, alAvanzar: AlAvanzar = () => {}) {
  const suma = sha256.create()
  const tablas: Record<string, number> = {}
  const sumado = (texto: string) => {
    const bytes = codificador.encode(texto)
    suma.update(bytes)
    return bytes
  }
  yield codificador.encode('{"datos":')
  yield sumado('{')
  const nombres = await tablasDe(base)
  const total = await pesar(base, nombres)
  let hecho = 0
  for (const [i, tabla] of nombres.entries()) {
    tablas[tabla] = 0
    yield sumado(`${i ? ',' : ''}${JSON.stringify(tabla)}:[`)
    for await (const textos of leerFilas(base, tabla)) {
      yield sumado((tablas[tabla] ? ',' : '') + textos.join(','))
      tablas[tabla] += textos.length
      for (const texto of textos) hecho += pesoDe(texto.length)
      alAvanzar(Math.min(hecho / total, 1))
      await ceder()
    }
    yield sumado(']')
  }
  yield sumado('}')
  const manifiesto = {
    app: APP,
    creado_en: new Date().toISOString(),
    tablas,
    huella: aBase64Url(suma.digest()),
    esquema: esquema.version,
    negocio: (sinCuenta() && (await negocioDeOrigen(base))) || buscar('BaseLocal').claveEmpresa,
    ventas: await contarVentas(base),
  }
  yield codificador.encode(`,"manifiesto":${JSON.stringify(manifiesto)}}`)
}

/** Most rows are short, and photos are rows that aren't: what each counts for in the bar. */
const CARACTERES_DE_FILA = 2000
const pesoDe = (caracteres: number) => Math.max(1, caracteres / CARACTERES_DE_FILA)

async function pesar(base: BaseAbierta, tablas: readonly string[]): Promise<number> {
  const cuentas = tablas.map(tabla => `(SELECT COUNT(*) FROM ${citar(tabla)})`)
  const [fila] = await base.consultar<{ filas: number }>(`SELECT ${cuentas.join(' + ')} filas`)
  // As text they are a third longer.
  return fila!.filas + pesoDe(((await mediosPorRespaldar()).bytes * 4) / 3)
}

const sinCuenta = () => buscar('BaseLocal').claveEmpresa === CLAVE_SIN_CUENTA

async function contarVentas(base: BaseAbierta): Promise<number> {
  const [fila] = await base.consultar<{ n: number }>(
    `SELECT COUNT(*) n FROM (SELECT localId FROM venta_local
       UNION SELECT id FROM sync_hecho WHERE tabla = 'ventas' AND borradoEn IS NULL)`,
  )
  return fila!.n
}

async function tablasDe(base: BaseAbierta): Promise<string[]> {
  const filas = await base.consultar<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY rowid",
  )
  return filas.map(({ name }) => name).filter(name => !SIN_RESPALDO.includes(name))
}

interface Columna {
  name: string
  type: string
}

const columnasDe = (base: BaseAbierta, tabla: string) =>
  base.consultar<Columna>('SELECT name, type FROM pragma_table_info(?)', [tabla])

const citar = (nombre: string) => `"${nombre.replaceAll('"', '""')}"`

/** The rows of a table as JSON texts. */
async function* leerFilas(base: BaseAbierta, tabla: string): AsyncGenerator<string[]> {
  const columnas = (await columnasDe(base, tabla)).map(({ name, type }, i) => ({
    alias: `c${i}`,
    sql: `${type.startsWith('TEXT') ? textoSql(citar(name)) : citar(name)} c${i}`,
    clave: `${JSON.stringify(name)}:`,
    texto: type.startsWith('REAL') ? textoReal : JSON.stringify,
  }))
  const sql = `SELECT rowid clave, ${columnas.map(c => c.sql).join()} FROM ${citar(tabla)} WHERE rowid > ? ORDER BY rowid`
  for await (const filas of base.recorrer<Record<string, ValorSql>>(sql, 0))
    yield filas.map(fila => `{${columnas.map(c => c.clave + c.texto(fila[c.alias]!)).join()}}`)
  if (tabla === TABLA_EMPRESA) for await (const fila of empresaParaRespaldo()) yield [fila]
}

/** A whole number in a column for fractions keeps its ".0". */
const textoReal = (valor: ValorSql) =>
  Number.isInteger(valor) && Math.abs(valor as number) < 1e21 ? `${valor}.0` : JSON.stringify(valor)

/** Reads all of it once: what comes out is whole, and was written by whoever knows the password. */
export async function abrirRespaldoLocal(
  archivo: Uint8Array<ArrayBuffer>,
  contrasena: string,
  alAvanzar?: AlAvanzar,
): Promise<RespaldoAbierto> {
  const contenido = await abrirSobre(archivo, contrasena)
  const suma = sha256.create()
  const cortador = new CortadorRespaldo(bytes => suma.update(bytes))
  const columnas = new Map<string, string[]>()
  let manifiesto: ManifiestoRespaldo | undefined
  for await (const trozo of descomprimir(contenido, alAvanzar)) {
    for (const parte of cortador.cortar(trozo))
      if ('manifiesto' in parte) manifiesto = leerManifiesto(parte.manifiesto)
      else if (!columnas.has(parte.tabla)) columnas.set(parte.tabla, Object.keys(parte.fila))
    await ceder()
  }
  if (!manifiesto || !cortador.completo) throw new ErrorRespaldoCifrado('formato')
  if (manifiesto.huella && manifiesto.huella !== aBase64Url(suma.digest()))
    throw new ErrorRespaldoCifrado('alterado')
  if (manifiesto.esquema > esquema.version) throw new ErrorRespaldoCifrado('nuevo')
  return { manifiesto, columnas, contenido }
}

export function leerManifiesto(json: Record<string, unknown>): ManifiestoRespaldo {
  const creadoEn = new Date(String(json.creado_en ?? ''))
  const tablas = typeof json.tablas === 'object' && json.tablas ? Object.entries(json.tablas) : []
  const entero = (n: unknown) => Math.trunc(Number(n)) || 0
  return {
    app: String(json.app ?? ''),
    creadoEn: Number.isNaN(creadoEn.getTime()) ? new Date() : creadoEn,
    tablas: Object.fromEntries(tablas.map(([tabla, n]) => [tabla, entero(n)])),
    huella: String(json.huella ?? ''),
    negocio: String(json.negocio ?? ''),
    esquema: entero(json.esquema),
    ventas: entero(json.ventas ?? leerObjeto(json.tablas).venta_local),
  }
}

export const totalFilas = ({ tablas }: ManifiestoRespaldo) =>
  Object.values(tablas).reduce((suma, filas) => suma + filas, 0)

/**
 * Puts the backup's tables in the place of those of this device. They are written to a file of their own, which takes the
 * place of the shop's when all is done: whatever fails before that changes nothing. The answer names tables of which rows
 * couldn't be taken over.
 */
export async function aplicarRespaldoLocal(
  respaldo: RespaldoAbierto,
  alAvanzar?: AlAvanzar,
): Promise<string[]> {
  const { bases } = plataforma()
  const { manifiesto } = respaldo
  await exigirLugar(manifiesto)
  await bases.borrar(ARCHIVO_NUEVO)
  try {
    const fallidas = await enTurno(async () => {
      const fallidas = await llenar(respaldo, alAvanzar)
      const nueva = await bases.abrir(ARCHIVO_NUEVO, esquema)
      try {
        const origen = sinCuenta() ? anotarOrigen(manifiesto.negocio) : []
        await nueva.transaccion([...ponerUniones, yaReparada, ...origen, ...seguirNumerando])
        if (await esOtraTienda(exigirBase(), nueva)) await buscarOpcional('ServicioRedLocal')?.dejar()
        return fallidas
      } finally {
        await nueva.cerrar()
      }
    })
    await buscar('BaseLocal').sustituir(ARCHIVO_NUEVO)
    // Whoever puts it back wants its settings again, also for the tills that learn from this one how the shop sells. An account
    // takes those of a shop without one as far as nobody has settled them there.
    const enCuenta = !sinCuenta()
    if (!enCuenta || mismaClaveEmpresa(manifiesto.negocio, CLAVE_SIN_CUENTA))
      await avalarLoDeAqui(exigirBase(), enCuenta).catch(() => {})
    const conEmpresa = await reponerEmpresa().then(
      () => true,
      () => false,
    )
    return conEmpresa ? fallidas : [...fallidas, 'datos de la empresa']
  } finally {
    await bases.borrar(ARCHIVO_NUEVO)
    await olvidarMedios()
  }
}

/** What it holds goes to the cloud of the open business, and to all its tills: it has to be its own, or the first that it gets. */
async function exigirLugar({ negocio }: ManifiestoRespaldo): Promise<void> {
  if (sinCuenta() || mismaClaveEmpresa(negocio, buscar('BaseLocal').claveEmpresa)) return
  if (!mismaClaveEmpresa(negocio, CLAVE_SIN_CUENTA)) throw new ErrorRespaldoCifrado('otroNegocio')
  // What a new device shows isn't all that the account has.
  const nube = buscarOpcional('ServicioSincronizacion')
  if (nube && !nube.ultimaDescarga) throw new ErrorRespaldoCifrado('sinDescargar')
  if ((await hayTrabajo()) || (await trajoTrabajo())) throw new ErrorRespaldoCifrado('cuentaConDatos')
}

/** What other devices did: a workshop may have sheets, a haulier lorries, and neither a single product. */
async function trajoTrabajo(): Promise<boolean> {
  const filas = await exigirBase().consultar(
    `SELECT 1 FROM sync_hecho WHERE borradoEn IS NULL
       AND tabla NOT IN ('configuracion', 'entrada_nube', 'sucursales', 'departamentos') LIMIT 1`,
  )
  return filas.length > 0
}

/**
 * The other tills know by its numbers how far they have read the journal of this one, or of the machine that it replaces: none may stand
 * for something else from now on.
 */
const seguirNumerando: Sentencia[] = [
  `INSERT INTO sqlite_sequence (name, seq) SELECT 'lan_operaciones', 0
   WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'lan_operaciones')`,
  "UPDATE sqlite_sequence SET seq = seq + 1000000 WHERE name = 'lan_operaciones'",
].map(sql => ({ sql }))

// Those of the first catalogue are the same in every shop.
const ARTICULOS_PROPIOS = `SELECT localId id FROM articulo_cache WHERE localId NOT LIKE '${COMUN}%'`
const VENTAS = "SELECT localId id FROM venta_local UNION ALL SELECT id FROM sync_hecho WHERE tabla = 'ventas'"

/** Nothing that is sold in one is known in the other: in one network their goods and sales would be mixed for good. */
async function esOtraTienda(una: BaseAbierta, otra: BaseAbierta): Promise<boolean> {
  // A server may be a new machine that has sold a little before its shop came back; a station has what its shop did.
  const enEstacion = buscarOpcional('ServicioRedLocal')?.config.modo === 'estacionLan'
  const suyo = enEstacion ? `${ARTICULOS_PROPIOS} UNION ALL ${VENTAS}` : ARTICULOS_PROPIOS
  const conocidos = await una.consultar<{ id: string }>(`${suyo} LIMIT 5000`)
  const [hay] = await otra.consultar<{ alguno: number; comun: number }>(
    `SELECT EXISTS (${suyo}) alguno,
       EXISTS (SELECT 1 FROM (${suyo}) WHERE id IN (SELECT value FROM json_each(?))) comun`,
    [JSON.stringify(conocidos.map(({ id }) => id))],
  )
  return conocidos.length > 0 && hay?.alguno === 1 && hay.comun === 0
}

/** With the first backups. */
const PRIMER_ESQUEMA = 22

/**
 * An empty file as the program had them that wrote the backup: what it held goes through the same steps afterwards as that program's
 * own file. One of before the version was noted is of the first that has a place for all that is in it.
 */
async function abrirComoEra({ manifiesto, columnas }: RespaldoAbierto): Promise<BaseAbierta> {
  const { bases } = plataforma()
  const suyas = Object.keys(manifiesto.tablas).filter(tabla => !SIN_RESPALDO.includes(tabla))
  const cabe = async (base: BaseAbierta) => {
    if ((await tablasDe(base)).sort().join() !== suyas.toSorted().join()) return false
    for (const [tabla, nombres] of columnas) {
      const conocidas = (await columnasDe(base, tabla)).map(({ name }) => name)
      if (nombres.some(nombre => !conocidas.includes(nombre))) return false
    }
    return true
  }
  for (let version = manifiesto.esquema || PRIMER_ESQUEMA; version < esquema.version; version++) {
    const base = await bases.abrir(ARCHIVO_NUEVO, esquemaDe(version))
    if (manifiesto.esquema || (await cabe(base))) return base
    await base.cerrar()
  }
  return bases.abrir(ARCHIVO_NUEVO, esquema)
}

async function llenar(respaldo: RespaldoAbierto, alAvanzar?: AlAvanzar): Promise<string[]> {
  const base = await abrirComoEra(respaldo)
  try {
    return await pasarFilas(base, respaldo, alAvanzar)
  } finally {
    await base.cerrar()
  }
}

async function pasarFilas(
  base: BaseAbierta,
  { contenido }: RespaldoAbierto,
  alAvanzar?: AlAvanzar,
): Promise<string[]> {
  const insertar = new Map<string, (fila: FilaRespaldo) => Sentencia>()
  for (const tabla of await tablasDe(base))
    insertar.set(tabla, insercion(tabla, await columnasDe(base, tabla)))

  const fallidas = new Set<string>()
  let juntas: { tabla: string; sentencia: Sentencia }[] = []
  const guardar = async () => {
    const sentencias = juntas.map(({ sentencia }) => sentencia)
    const [todas] = await base.transaccion([{ punto: sentencias }])
    if (todas?.error) {
      // Only the row that doesn't fit stays out.
      const respuestas = await base.transaccion(sentencias.map(sentencia => ({ punto: [sentencia] })))
      for (const [i, { error }] of respuestas.entries()) if (error) fallidas.add(juntas[i]!.tabla)
    }
    juntas = []
  }
  const cortador = new CortadorRespaldo()
  for await (const trozo of descomprimir(contenido, alAvanzar))
    for (const parte of cortador.cortar(trozo)) {
      if ('tabla' in parte && (await apartarDeLaBase(parte.tabla, parte.fila))) continue
      const sentencia = 'tabla' in parte && insertar.get(parte.tabla)?.(parte.fila)
      if (sentencia) juntas.push({ tabla: parte.tabla, sentencia })
      if (juntas.length === filasJuntas) await guardar()
    }
  await guardar()
  return [...fallidas]
}

/** Only columns that this device has: names come from the file. */
function insercion(tabla: string, columnas: readonly Columna[]) {
  const nombres = columnas.map(({ name }) => name)
  return (fila: FilaRespaldo): Sentencia => {
    const presentes = nombres.filter(nombre => nombre in fila)
    return {
      sql: `INSERT INTO ${citar(tabla)} (${presentes.map(citar).join()}) VALUES (${presentes.map(() => '?').join()})`,
      args: presentes.map(nombre => fila[nombre]!),
    }
  }
}

const aBase64Url = (bytes: Uint8Array) => aBase64(bytes).replaceAll('+', '-').replaceAll('/', '_')
