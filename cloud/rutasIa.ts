/*
 * Answers the program's AI requests with no model behind them: settings of the engines, a trial of
 * their keys, and searches and suggestions that follow fixed rules. Settings live in memory under
 * id_negocio; ajustesDe hands out the stored object itself, the PUT route changes it in place, and
 * describir turns it into an answer with masked keys. Synonyms need an order of calls: a POST
 * creates a job, and its GET has to be asked twice before the words can be read.
 */
import { randomUUID } from 'node:crypto'
import type { Almacen } from './Almacen'
import type { Sesion } from './Nube'
import { Rechazo } from './Rechazo'
import { type ConSesion, exigirArchivos } from './rutas'

type Json = Record<string, unknown>

/**
 * Order counts twice: a business starts with its engines in this sequence, and the first model of
 * an engine becomes its default and the recommended one.
 */
const MOTORES: readonly {
  proveedor: string
  modelos: readonly [id: string, etiqueta: string, ayuda: string][]
}[] = [
  {
    proveedor: 'gemini',
    modelos: [
      ['rapido-2', 'Rápido 2', 'Lee tickets largos en pocos segundos.'],
      ['preciso-2', 'Preciso 2', 'Más lento; para letra difícil.'],
    ],
  },
  { proveedor: 'groq', modelos: [['vision-1', 'Visión 1', 'Gratis hasta cierto número de fotos al día.']] },
  { proveedor: 'openai', modelos: [] },
]

interface Motor {
  proveedor: string
  modelo: string
  activo: boolean
  /** Never leaves this server. */
  llave: string
  prueba?: { resultado: string; mensaje: string; fecha: string }
}
interface Ajustes {
  motores: Motor[]
  ocrLocalActivo: boolean
  timeoutMs: number
}

/** Keys of a test cloud are in no file. */
const ajustes = new Map<string, Ajustes>()

/**
 * Gives the live settings, storing the defaults on first use. Without that set, what a first PUT
 * or trial writes into the object would be gone at the next request.
 */
function ajustesDe({ id_negocio }: Sesion): Ajustes {
  const suyos = ajustes.get(id_negocio) ?? {
    motores: MOTORES.map(({ proveedor }) => ({
      proveedor,
      modelo: '',
      activo: proveedor !== 'openai',
      llave: '',
    })),
    ocrLocalActivo: true,
    timeoutMs: 25_000,
  }
  ajustes.set(id_negocio, suyos)
  return suyos
}

const soloDueno = ({ rol }: Sesion) => {
  if (rol !== 'dueno') throw new Rechazo(403, 'sin_permiso')
}

/**
 * A key that ends in 1234 shows as ••••1234. No key gives no dots, which lets describir fall back
 * to a text of its own.
 */
const enmascarar = (llave: string) => (llave ? `••••${llave.slice(-4)}` : '')

function describir({ motores, ocrLocalActivo, timeoutMs }: Ajustes) {
  // One stored key is enough for 'propia', even on an engine that is switched off.
  const propia = motores.some(({ llave }) => llave)
  return {
    modo: propia ? 'propia' : 'plataforma',
    etiquetaModo: '',
    cifradoDisponible: true,
    ocrLocalActivo,
    ocrLocalDisponible: true,
    timeoutMs,
    proveedores: motores.map(({ proveedor, modelo, activo, llave, prueba }, lugar) => {
      const modelos = MOTORES.find(uno => uno.proveedor === proveedor)?.modelos ?? []
      // gemini counts as having a key even when none is stored, and then reports 'env' and bare
      // dots. A key of the business's own takes precedence and reports 'bd'.
      const deNube = proveedor === 'gemini'
      return {
        proveedor,
        modelo,
        modeloPorDefecto: modelos[0]?.[0] ?? '',
        modelosSugeridos: modelos.map(([id, etiqueta, ayuda], n) => ({
          id,
          etiqueta,
          ayuda,
          recomendado: n === 0,
        })),
        activo,
        orden: lugar + 1,
        tieneLlave: Boolean(llave) || deNube,
        origenLlave: llave ? 'bd' : deNube ? 'env' : '',
        llaveEnmascarada: enmascarar(llave) || (deNube ? '••••' : ''),
        ultimoResultadoPrueba: prueba?.resultado ?? '',
        mensajeUltimaPrueba: prueba?.mensaje ?? '',
        fechaUltimaPrueba: prueba?.fecha ?? null,
      }
    }),
  }
}

const texto = (valor: unknown) => String(valor ?? '').trim()

/** What some words of everyday life lead to. */
const SIGNIFICA: Readonly<Record<string, string>> = {
  contador: '/estado-resultados',
  ganando: '/estado-resultados',
  cerrar: '/historial-cortes',
  conviene: '/reportes-dinero',
}

/**
 * How many times each job has been asked about; that count alone decides its state.
 */
const trabajos = new Map<string, number>()
const sinonimos = new Map<string, Record<string, string[]>>()

/**
 * Products not marked as deleted, by id so that the same request finds the same articles. The
 * row's id is spread last and wins over one inside the JSON.
 */
const productos = (almacen: Almacen, { id_negocio }: Sesion, cuantos: number) =>
  almacen
    .todas<{ id: string; json: string }>(
      `SELECT id, json FROM filas WHERE id_negocio = ? AND tabla = 'productos' AND json ->> '$.borrado_en' IS NULL
       ORDER BY id LIMIT ?`,
      id_negocio,
      cuantos,
    )
    .map(({ id, json }) => ({ ...(JSON.parse(json) as Json), id }) as Json)

/** Thinks of nothing: each answer follows from a few words, so that every outcome can be tried. */
export const rutasIa: ConSesion = {
  'GET /v1/ia/config': (_, sesion) => {
    soloDueno(sesion)
    return describir(ajustesDe(sesion))
  },
  'PUT /v1/ia/config': ({ cuerpo }, sesion) => {
    soloDueno(sesion)
    const suyos = ajustesDe(sesion)
    // flat lets a single object pass as well as a list. orden gives the new sequence, which
    // describir numbers again from 1.
    const pedidos = ([cuerpo.proveedores].flat() as Json[]).toSorted(
      (a, b) => Number(a.orden) - Number(b.orden),
    )
    // The result replaces the whole list, so an engine that the request leaves out goes away with
    // its key. Lookups still see the old list, since the assignment waits for flatMap to finish.
    suyos.motores = pedidos.flatMap(({ proveedor, modelo, activo, apiKey, borrarLlave }) => {
      const motor = suyos.motores.find(uno => uno.proveedor === proveedor)
      if (!motor) return []
      // borrarLlave wins over a new key. A blank apiKey keeps the stored one, because the program
      // was shown a mask and has no key to send back.
      const llave = borrarLlave ? '' : texto(apiKey) || motor.llave
      return [{ ...motor, modelo: texto(modelo), activo: activo === true, llave }]
    })
    // A missing switch counts as on here, while a missing activo above counts as off.
    suyos.ocrLocalActivo = cuerpo.ocrLocalActivo !== false
    suyos.timeoutMs = Number(cuerpo.timeoutMs) || 25_000
    return {}
  },
  /** A key that begins with "mala" is a wrong one. */
  'POST /v1/ia/probar/:proveedor': ({ nube, cuerpo, partes }, sesion) => {
    soloDueno(sesion)
    const motor = ajustesDe(sesion).motores.find(({ proveedor }) => proveedor === partes.proveedor)
    if (!motor) throw new Rechazo(404, 'no_encontrado')
    // A key typed in goes before the stored one and is not saved by trying it. gemini has a text
    // to fall back on, so it never lacks a key.
    const llave = texto(cuerpo.apiKey) || motor.llave || (motor.proveedor === 'gemini' ? 'de la nube' : '')
    const mensaje = !llave
      ? 'Falta la llave.'
      : llave.startsWith('mala')
        ? 'El proveedor no acepta esta llave.'
        : ''
    motor.prueba = {
      resultado: mensaje ? 'error' : 'ok',
      mensaje,
      fecha: new Date(nube.reloj()).toISOString(),
    }
    return { ok: !mensaje, mensaje }
  },
  'POST /v1/busqueda-ia/opciones': ({ cuerpo }) => {
    const consulta = texto(cuerpo.consulta).toLowerCase()
    const ofrecidas = new Set(([cuerpo.opciones].flat() as Json[]).map(({ ruta }) => texto(ruta)))
    // Finds parts of words and keeps routes that the caller offered. The order is that of
    // SIGNIFICA: "me conviene cerrar" gives /historial-cortes before /reportes-dinero.
    const rutas = Object.entries(SIGNIFICA).flatMap(([palabra, ruta]) =>
      consulta.includes(palabra) && ofrecidas.has(ruta) ? ruta : [],
    )
    return { ok: true, rutas, explicacion: rutas.length ? 'Ahí se ve con números.' : '', motor: 'gemini' }
  },
  /** The name of the file says how many look alike: "0.jpg" none, "1.jpg" one; else three. */
  'POST /v1/articulos/buscar-por-imagen': (pedido, sesion) => {
    const [foto] = exigirArchivos(pedido, 'file')
    // Takes a single digit right before a dot, so "12.jpg" does not fit and gives three.
    const cuantos = Number(/^(\d)\./.exec(foto!.name)?.[1] ?? 3)
    // Likeness drops by 0.17 per place: 0.92, 0.75, 0.58.
    return {
      articulos: productos(pedido.nube.almacen, sesion, cuantos).map(({ id }, lugar) => ({
        id,
        similitud: 0.92 - lugar * 0.17,
        slotCoincidente: 1,
      })),
      indexados: 40,
      pendientes: 3,
      totalFotos: 43,
    }
  },
  'GET /v1/articulos/aprendizaje-busqueda': (_, { id_negocio }) => ({
    sinonimosPorTermino: sinonimos.get(id_negocio) ?? {},
  }),
  'POST /v1/articulos/aprendizaje-busqueda/generar-ia': (_, sesion) => {
    soloDueno(sesion)
    const idTrabajo = randomUUID()
    trabajos.set(idTrabajo, 0)
    return { idTrabajo, mensajeEstado: 'En cola' }
  },
  'GET /v1/articulos/aprendizaje-busqueda/generar-ia/:id': ({ partes }, { id_negocio }) => {
    const vueltas = trabajos.get(partes.id!)
    if (vueltas === undefined) throw new Rechazo(404, 'no_encontrado')
    trabajos.set(partes.id!, vueltas + 1)
    // The first question finds 0 and hears 'en_proceso'; the second finds 1, stores the synonyms
    // and hears 'listo'.
    if (!vueltas) return { estado: 'en_proceso', mensajeEstado: 'Leyendo el catálogo' }
    sinonimos.set(id_negocio, { chesco: ['refresco', 'soda'], cafe: ['nescafe'] })
    return { estado: 'listo', motor: 'gemini', nombreMotor: 'Gemini', guardados: 3 }
  },
  'POST /v1/ia/demanda-sugerencias': ({ cuerpo }) => {
    const items = [cuerpo.items].flat() as Json[]
    const sugerencias = items.slice(0, 3).flatMap(({ id_producto, nombre, por_sucursal }) => {
      const tiendas = ([por_sucursal].flat() as Json[]).toSorted(
        (a, b) => Number(a.existencia) - Number(b.existencia),
      )
      const [falta, sobra] = [tiendas[0], tiendas.at(-1)]
      // With stocks of 0, 4 and 9, goods go from the 9 to the 0. A lone branch is both ends of the
      // sorted list, and a top stock of 0 leaves nothing to move, so both cases become 'pedir'.
      const hay = falta && sobra && falta !== sobra && Number(sobra.existencia) > 0
      return {
        accion: hay ? 'traspasar' : 'pedir',
        nombre,
        id_producto,
        id_origen: hay ? sobra.id_sucursal : '',
        id_destino: hay ? falta.id_sucursal : '',
        motivo: hay
          ? `A ${falta.nombre_sucursal} se le acaba y a ${sobra.nombre_sucursal} le sobra.`
          : 'Se acaba en todas.',
      }
    })
    return { ok: true, resumen: 'Mueve primero lo que sobra; lo demás, pídelo.', sugerencias }
  },
}
