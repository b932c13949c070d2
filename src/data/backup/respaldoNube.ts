import { clienteApiCorto } from '#data/cloud/ClienteApi'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { exigirBase } from '#data/database/BaseLocal'
import { enTurno } from '#data/database/enTurno'
import { idSincronizacion, uuidDeCliente, uuidDeNombre } from '#data/database/ids'
import { leerJson, leerObjeto, leerObjetos, leerRealFlexible, leerTexto } from '#data/database/valores'
import { asentar } from '#data/ledger/asentar'
import type { Asiento } from '#data/ledger/asientosDeFilas'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { negocioEnUso } from '#data/settings/PreferenciasNegocio'
import { olvidarCursores } from '#data/sync/cursores'
import { guardarEnEquipo } from '#data/sync/operaciones'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { buscar, buscarOpcional } from '#registry'
import { comprimir, descomprimir } from './comprimir'
import { APP, abrirSobre, cerrarSobre, esSobre, type VarianteSobre } from './sobreCifrado'

/** For the copy in the storage space of this installation, under the key to it. */
const SOBRE_NUBE: VarianteSobre = {
  magia: 'PCRF',
  iteraciones: 120_000,
  verificador: 'pcrf-verifica-v1',
  tipo: 'plancito_f2',
}

/** Each business has a place of its own in the space of this installation. */
const enEspacio = (ruta: string) => `respaldos/${negocioEnUso()}/${ruta}`
const CIFRADO = 'plancito.sql.enc'
/** Before that there was one for all of them. */
const DE_ANTES = ['respaldos/plancito.sql.enc', 'respaldos/ligero_catalogo_clientes.json.gz']
const COPIA_LOCAL = 'respaldo_plancito_ultimo.enc'
const BYTES_MAXIMOS = 50 * 1024 * 1024
const BYTES_DE_FOTOS = 40 * 1024 * 1024
const CARPETA_FOTOS = 'media/productos'

type Bytes = Uint8Array<ArrayBuffer>

/** What the user reads as it is. */
class ErrorRespaldoNube extends Error {
  override name = 'ErrorRespaldoNube'
}

/** Which figure of the ledger a record of this table carries along, and who it is, also under a key of before. */
const TABLAS = {
  articulo_cache: { cuenta: 'articulo', campo: 'stock', quienEs: idSincronizacion },
  catalogo_local: undefined,
  cliente_cache: { cuenta: 'cliente', campo: 'deudaCliente', quienEs: uuidDeCliente },
} as const
type Tabla = keyof typeof TABLAS
const tablas = Object.keys(TABLAS) as Tabla[]

export const cabecerasInstalacion = async () => ({
  encabezados: { 'X-Id-Instalacion': await idDispositivo() },
})

/** Products, catalogue and customers, with the stock and the debts that they have now. */
async function armarRespaldoLigero(): Promise<{ carga: Bytes; conteos: Record<string, number> }> {
  const base = exigirBase()
  const datos: Record<string, FilaSql[]> = {}
  for (const tabla of tablas) {
    const suma = TABLAS[tabla]
    const json = suma
      ? `, CASE WHEN json_valid(json) THEN json_set(json, '$.${suma.campo}', COALESCE(
          (SELECT suma FROM libro_sumas WHERE cuenta = '${suma.cuenta}' AND de = localId), 0)) ELSE json END json`
      : ''
    datos[tabla] = await base.consultar(`SELECT *${json} FROM ${tabla}`)
  }
  const conteos = Object.fromEntries(Object.entries(datos).map(([tabla, filas]) => [tabla, filas.length]))
  const creado = {
    formato: 2,
    tipo: 'plancito_f2',
    app: APP,
    creado_en: new Date().toISOString(),
    negocio: negocioEnUso(),
  }
  const carga = await comprimir([new TextEncoder().encode(JSON.stringify({ ...creado, conteos, datos }))])
  if (carga.length > BYTES_MAXIMOS)
    throw new ErrorRespaldoNube('El respaldo de catálogo y clientes supera el tope de 50 MiB.')
  return { carga, conteos }
}

interface ResultadoRespaldoNube {
  /** As the cloud has registered it; empty where it hasn't. */
  id: string
  bytes: number
  filas: number
  cifradoEnNube: boolean
}

export async function respaldarEnNube(): Promise<ResultadoRespaldoNube> {
  const { carga, conteos } = await armarRespaldoLigero()
  const almacen = buscar('AlmacenInstalacion')
  const llave = await almacen.llave()
  const bytes = llave ? await cerrarSobre(carga, llave, SOBRE_NUBE) : carga
  if (bytes.length > BYTES_MAXIMOS)
    throw new ErrorRespaldoNube('El respaldo cifrado supera el tope de 50 MiB.')
  const cifradoEnNube = Boolean(
    llave && (await almacen.subir(enEspacio(CIFRADO), bytes, { recordar: true }).catch(() => false)),
  )
  if (cifradoEnNube) await respaldarFotos().catch(() => {})
  await archivosNegocio()
    .guardar(COPIA_LOCAL, bytes)
    .catch(() => {})
  const respuesta = await clienteApiCorto().post(
    '/v1/respaldo-ligero',
    {
      bytes: bytes.length,
      tablas: [...tablas, ...(cifradoEnNube ? ['plancito.sql.enc'] : [])],
      id_instalacion: await idDispositivo(),
    },
    await cabecerasInstalacion(),
  )
  return {
    id: leerTexto(leerObjeto(respuesta).id),
    bytes: bytes.length,
    filas: Object.values(conteos).reduce((suma, n) => suma + n, 0),
    cifradoEnNube,
  }
}

/** The pictures of products, as many as there is room for. */
async function respaldarFotos() {
  const archivos = archivosNegocio()
  const almacen = buscar('AlmacenInstalacion')
  let quedan = BYTES_DE_FOTOS
  for (const { nombre, bytes } of await archivos.listar(CARPETA_FOTOS)) {
    if (!/\.(jpe?g|png|webp)$/i.test(nombre) || !bytes || bytes > quedan) continue
    const foto = await archivos.leer(`${CARPETA_FOTOS}/${nombre}`)
    if (foto && (await almacen.subir(enEspacio(`imagenes/${nombre}`), foto))) quedan -= bytes
  }
}

interface RestauradoDeNube {
  filas: number
  deNube: boolean
}

/** What there is to know a backup by that doesn't say whose it is. */
export interface ContenidoRespaldo {
  articulos: number
  clientes: number
  /** Of a few products. */
  nombres: readonly string[]
}
type Reconocer = (contenido: ContenidoRespaldo) => Promise<boolean>
/** What this device has of these rows becomes as they are: a change like any other, of which the cloud hears, too. */
type HacerValer = Partial<Record<Tabla, (filas: readonly FilaSql[]) => Promise<void>>>

/**
 * Products, catalogue and customers become as the last light backup has them; what was added since stays, as does everything else.
 * Nothing where somebody says that it isn't his.
 */
export async function restaurarDeNube(
  reconocer: Reconocer,
  hacerValer?: HacerValer,
): Promise<RestauradoDeNube | undefined> {
  const almacen = buscar('AlmacenInstalacion')
  const llave = await almacen.llave()
  const bajado = await almacen.bajar([enEspacio(CIFRADO), ...DE_ANTES])
  const deAqui = await archivosNegocio().leer(COPIA_LOCAL)
  const guardado = bajado ?? deAqui
  if (!guardado?.length)
    throw new ErrorRespaldoNube('No hay ningún Respaldo Plancito guardado para restaurar en este equipo.')
  let carga = await abrir(new Uint8Array(guardado), llave)
  let deNube = bajado !== undefined
  // The last one may never have got there: what the cloud has then is an older one.
  const otra = deNube && deAqui?.length && (await abrir(new Uint8Array(deAqui), llave).catch(() => undefined))
  if (otra && (await creadoEn(otra)) > (await creadoEn(carga))) {
    carga = otra
    deNube = false
  }
  const filas = await aplicarRespaldoLigero(carga, reconocer, hacerValer)
  return filas === undefined ? undefined : { filas, deNube }
}

const creadoEn = async (carga: Bytes): Promise<string> =>
  leerTexto((await leerCarga(carga).catch(() => undefined))?.creado_en)

async function abrir(bytes: Bytes, llave: string): Promise<Bytes> {
  if (!esSobre(bytes, SOBRE_NUBE)) return bytes
  if (!llave)
    throw new ErrorRespaldoNube(
      'Falta la llave de Arcaweb para descifrar el respaldo. Entra con tu cuenta en este equipo (reclama el equipo Plancito) e inténtalo de nuevo.',
    )
  try {
    return await abrirSobre(bytes, llave, SOBRE_NUBE)
  } catch {
    throw new ErrorRespaldoNube(
      'No se pudo descifrar el respaldo. Confirma que este equipo es el principal Plancito.',
    )
  }
}

async function leerCarga(carga: Bytes): Promise<Record<string, unknown>> {
  try {
    const partes: Bytes[] = []
    for await (const parte of descomprimir(carga)) partes.push(parte)
    return leerObjeto(JSON.parse(await new Blob(partes).text()))
  } catch {
    throw new ErrorRespaldoNube('El Respaldo Lite está dañado o no es válido.')
  }
}

/** The answer is how many rows it has. */
export async function aplicarRespaldoLigero(
  carga: Bytes,
  reconocer: Reconocer,
  hacerValer: HacerValer = {},
): Promise<number | undefined> {
  const { tipo, app, datos, negocio } = await leerCarga(carga)
  if (!['respaldo_ligero', 'plancito_f2'].includes(leerTexto(tipo)) || app !== APP)
    throw new ErrorRespaldoNube('El archivo no corresponde a un Respaldo Plancito de Tiendora.')
  if (typeof datos !== 'object' || !datos)
    throw new ErrorRespaldoNube('El respaldo no contiene tablas de datos.')
  const base = exigirBase()
  const deQuien = await esDeAqui(base, leerTexto(negocio), leerObjeto(datos))
  if (deQuien === 'otro')
    throw new ErrorRespaldoNube(
      'El respaldo es de otro negocio. Entra con la cuenta de ese negocio y vuelve a intentarlo.',
    )
  if (deQuien === 'no se sabe' && !(await reconocer(contenidoDe(leerObjeto(datos))))) return undefined
  // Stock that comes after this with its sales and receipts would count twice.
  const nube = buscarOpcional('ServicioSincronizacion')
  if (nube && !nube.ultimaDescarga) {
    await nube.sincronizar({ forzar: true })
    if (!nube.ultimaDescarga)
      throw new ErrorRespaldoNube(
        'Primero hay que bajar lo que ya está en tu nube, y no se pudo. Revisa tu conexión e inténtalo de nuevo.',
      )
  }
  let total = 0
  const faltan: [Tabla, string[], readonly FilaSql[]][] = []
  const asientos: Asiento[] = []
  for (const tabla of tablas) {
    const deTabla = leerObjeto(datos)[tabla]
    if (!Array.isArray(deTabla)) continue
    const filas: FilaSql[] = deTabla.filter(f => f && typeof f === 'object')
    total += filas.length
    await hacerValer[tabla]?.(filas)
    const nuevas = await loQueFalta(base, tabla, filas)
    asientos.push(...nuevas.asientos)
    faltan.push([tabla, await columnasDe(base, tabla), nuevas.filas])
  }
  await guardarEnEquipo(tx => {
    for (const [tabla, columnas, filas] of faltan)
      for (const fila of filas) {
        const presentes = columnas.filter(columna => columna in fila)
        tx.sql({
          sql: `INSERT OR REPLACE INTO ${tabla} (${presentes.join()}) VALUES (${presentes.map(() => '?').join()})`,
          args: presentes.map(columna => fila[columna]!),
        })
      }
    asentar(tx, asientos)
    // What others have added and changed since the backup comes once more.
    tx.sql(olvidarCursores(['productos', 'clientes', 'configuracion']))
  }, base)
  // Lists read their tables anew.
  await enTurno(async () => {})
  await Promise.all([
    buscarOpcional('ListaArticulos')?.recargar(),
    buscarOpcional('ListaClientes')?.recargar(),
  ])
  void buscarOpcional('ServicioSincronizacion')?.sincronizar({ forzar: true })
  return total
}

/**
 * One of before that was noted, or of before there was an account, is known by its products. A shop that has none yet takes
 * what was done without an account; of the others only its people know whose they are.
 */
async function esDeAqui(
  base: BaseAbierta,
  negocio: string,
  datos: Record<string, unknown>,
): Promise<'suyo' | 'otro' | 'no se sabe'> {
  if (negocio && !mismaClaveEmpresa(negocio))
    return mismaClaveEmpresa(negocio, negocioEnUso()) ? 'suyo' : 'otro'
  const ids = leerObjetos(datos.articulo_cache).map(({ localId }) => localId)
  const [hay] = await base.consultar<{ alguno: number; comun: number }>(
    `SELECT EXISTS (SELECT 1 FROM articulo_cache) alguno,
       EXISTS (SELECT 1 FROM articulo_cache WHERE localId IN (SELECT value FROM json_each(?))) comun`,
    [JSON.stringify(ids)],
  )
  if (hay?.alguno) return hay.comun ? 'suyo' : 'otro'
  return negocio ? 'suyo' : 'no se sabe'
}

function contenidoDe(datos: Record<string, unknown>): ContenidoRespaldo {
  const [articulos, clientes] = [leerObjetos(datos.articulo_cache), leerObjetos(datos.cliente_cache)]
  const nombres = articulos.slice(0, 3).map(({ json }) => leerTexto(leerObjeto(leerJson(json)).nombre).trim())
  return { articulos: articulos.length, clientes: clientes.length, nombres: nombres.filter(Boolean) }
}

const columnasDe = async (base: BaseAbierta, tabla: string) =>
  (await base.consultar<{ name: string }>('SELECT name FROM pragma_table_info(?)', [tabla])).map(c => c.name)

/** What this device hasn't, with its stock or debt; one that was joined to another here is that one. */
async function loQueFalta(base: BaseAbierta, tabla: Tabla, filas: readonly FilaSql[]) {
  const suma = TABLAS[tabla]
  if (!suma) return { filas, asientos: [] }
  const { cuenta, quienEs } = suma
  const leer = async (sql: string) =>
    new Set((await base.consultar(sql)).map(({ id }) => quienEs(leerTexto(id))))
  const estan = await leer(`SELECT localId id FROM ${tabla}`)
  const unidos = await leer('SELECT de id FROM libro_uniones')
  // Stock and debts that this device knows are newer than those of any backup.
  const conCuenta = await leer(`SELECT DISTINCT de id FROM libro WHERE cuenta = '${cuenta}'`)
  const separadas = filas.flatMap(fila => {
    const id = quienEs(leerTexto(fila.localId))
    return unidos.has(id) ? [] : { id, fila, ...separarSuma(suma, fila) }
  })
  return {
    filas: separadas.flatMap(({ id, fila, json = fila.json! }) => (estan.has(id) ? [] : { ...fila, json })),
    asientos: separadas.flatMap(({ id, asiento }) => (conCuenta.has(id) ? [] : (asiento ?? []))),
  }
}

/** In the backup a record carries its stock or debt; here that is an entry of the ledger. */
function separarSuma(
  { cuenta, campo }: NonNullable<(typeof TABLAS)[Tabla]>,
  fila: FilaSql,
): { json?: string; asiento?: Asiento } {
  try {
    const { [campo]: valor, ...documento } = leerObjeto(JSON.parse(leerTexto(fila.json)))
    const [de, cantidad] = [leerTexto(fila.localId), leerRealFlexible(valor) ?? 0]
    const id = uuidDeNombre(`respaldo:${cuenta}:${de}`)
    const asiento = { id, cuenta, de, cantidad, tipo: 'INICIAL' }
    return { json: JSON.stringify(documento), asiento: cantidad ? asiento : undefined }
  } catch {
    return {}
  }
}
