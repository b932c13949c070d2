import { seVeCosto } from '#business/article/visibilidad'
import { precioConIva } from '#business/price/precioConIva'
import { esUuid } from '#data/database/ids'
import { leerJson, leerObjeto, leerRealFlexible, leerTexto } from '#data/database/valores'
import { BORRADO } from '#data/sync/disputas'
import { conflictosDeEntrada, type EntradaOutbox, esSyncOp } from '#data/sync/EntradaOutbox'
import { nombreOperacion } from '#data/sync/tiposOperacion'
import { nombreDeAjuste, valorDeAjuste } from '#features/settings/nombresAjustes'
import { APAGADOS_CON } from '#nav/access/ServicioModulos'
import { formatearDinero } from '#ui/text/formato'

/** A path, or the key of an operation: nothing that a user would understand. */
const esTecnico = (texto: string) => /[/\\]/.test(texto) || /^[a-z0-9_-]+\.[a-z0-9_.-]+$/i.test(texto)

/** "Alta de cliente · Ana"; "Abono $50.00 · A-120", which says itself what it is */
export function tituloEntrada(entrada: EntradaOutbox): string {
  const carga = leerObjeto(leerJson(entrada.payloadJson))
  const titulo = leerTexto(carga.titulo)
  const descripcion = leerTexto(carga.descripcion).trim()
  const nombre = esSyncOp(entrada) ? nombreOperacion(entrada.op, titulo) : titulo || 'Operación'
  // Names have strokes and points, too: without "TUBO 1/2" nobody knows what he would throw away.
  if (!descripcion || descripcion === entrada.op || /^(\/|https?:)/.test(descripcion)) return nombre
  return descripcion.startsWith(`${nombre} `) ? descripcion : `${nombre} · ${descripcion}`
}

interface ColumnaVisible {
  nombre: string
  ver: (valor: unknown) => string
}

const enDinero =
  (comoSeVe = (monto: number) => monto) =>
  (valor: unknown) => {
    const monto = leerRealFlexible(valor)
    return monto === undefined ? 'vacío' : formatearDinero(comoSeVe(monto))
  }

/** A price as it was typed, and as screens show it. */
const COLUMNAS: Readonly<Record<string, ColumnaVisible>> = {
  precio: { nombre: 'precio', ver: enDinero(precioConIva) },
  precio_mayoreo: { nombre: 'precio de mayoreo', ver: enDinero(precioConIva) },
  costo: { nombre: 'costo sin IVA', ver: enDinero() },
  monto: { nombre: 'monto', ver: enDinero() },
  total: { nombre: 'total', ver: enDinero() },
  credito: { nombre: 'crédito', ver: enDinero() },
  anticipo: { nombre: 'anticipo', ver: enDinero() },
  anticipo_monto: { nombre: 'anticipo', ver: enDinero() },
  precio_acordado: { nombre: 'precio acordado', ver: enDinero() },
  importe_deposito: { nombre: 'depósito', ver: enDinero() },
}

const SI_NO = new Map<unknown, string>([
  [true, 'sí'],
  [false, 'no'],
])

/** Columns are named without them. */
const CON_ACENTO = new Map(
  'teléfono código mínimo días día vehículo número técnico última línea garantía categoría crédito método régimen página'
    .split(' ')
    .map(palabra => [palabra.normalize('NFD').replace(/\p{M}/gu, ''), palabra]),
)

const conAcentos = (palabras: string): string =>
  palabras.replace(/[a-z]+/g, una => CON_ACENTO.get(una) ?? una.replace(/ion$/, 'ión'))

const columnaVisible = (columna: string): ColumnaVisible =>
  Object.hasOwn(COLUMNAS, columna)
    ? COLUMNAS[columna]!
    : {
        nombre: conAcentos(
          columna
            .replace(/^id_/, '')
            .replace(/([a-z])([A-Z])/g, '$1 $2')
            .replaceAll('_', ' ')
            .toLowerCase(),
        ),
        ver: valor => SI_NO.get(valor) ?? (leerTexto(valor).trim() || 'vacío'),
      }

/** "precio: quedó $40.00, de otro equipo, no $42.00": what others had changed as well. */
export const textoDisputas = (entrada: EntradaOutbox): string =>
  conflictosDeEntrada(entrada)
    .map(({ campo, ganador, valorServidor, valorEquipo }) => {
      const deEquipo = ganador === 'dispositivo'
      const quien = deEquipo ? 'este equipo' : 'otro equipo'
      if (campo === 'edicion') return `artículos y total: quedaron los de ${quien}`
      if (campo === BORRADO) return 'no se borró: en otro equipo siguieron trabajando en esto'
      const { nombre, ver } = columnaVisible(leerTexto(campo))
      const [vale, no] = deEquipo ? [valorEquipo, valorServidor] : [valorServidor, valorEquipo]
      // Nobody knows a customer by his number, and not everybody may know what goods cost.
      const reservado = campo === 'costo' && !seVeCosto()
      if (reservado || (typeof vale === 'object' && vale) || [vale, no].some(esUuid))
        return `${nombre}: quedó lo de ${quien}`
      return `${nombre}: quedó ${ver(vale)}, de ${quien}, no ${ver(no)}`
    })
    .join(' · ')

/** What settings say, in the words of their pages: "Modo de corte: semanal · Deudas: sí" */
export const textoAjustes = (campos: Readonly<Record<string, unknown>>): string =>
  Object.entries(campos)
    // What comes back with a module stands on no page.
    .filter(([columna]) => columna !== APAGADOS_CON)
    .map(([columna, guardado]) => {
      const { nombre: deColumna, ver } = columnaVisible(columna)
      const nombre = nombreDeAjuste(columna) ?? deColumna
      const valor = valorDeAjuste(columna, guardado) ?? guardado
      const lista = Array.isArray(valor) && valor.every(uno => typeof uno === 'string') && valor.join(', ')
      return `${nombre}: ${typeof valor === 'object' && valor ? lista || 'otro contenido' : ver(valor)}`
    })
    .join(' · ')

const porCodigo: Record<number, string> = {
  401: 'Sin permiso para esta operación',
  403: 'Sin permiso para esta operación',
  404: 'Esta operación aún no está disponible en la nube',
  409: 'Conflicto con el servidor; reintenta más tarde',
  429: 'Demasiados intentos; espera un momento',
}

/** What the cloud calls its reasons. */
const porMotivo = new Map([
  ['sin_permiso', 'Sin permiso para esta operación'],
  ['datos_invalidos', 'La nube no acepta estos datos: corrígelos, o descarta el cambio'],
  ['ultima_sucursal', 'Es la única sucursal: no se puede quitar'],
  ['con_existencia', 'Esa sucursal todavía tiene mercancía'],
  ['nombre_duplicado', 'Ya existe un departamento con ese nombre'],
  ['id_en_uso', 'Ya existe en la nube'],
  ['sin_confirmar', 'La nube no confirmó que lo guardó'],
])

/** Why an entry wasn't taken, in words for the user. */
export function errorAmigable(error = ''): string {
  const codigo = Number(/HTTP\s*(\d{3})/.exec(error)?.[1] ?? 0)
  if (codigo >= 500) return 'El servidor no pudo completar la solicitud'
  if (porCodigo[codigo]) return porCodigo[codigo]
  if (!error.trim()) return ''
  const motivo = porMotivo.get(/\((\w+)\)/.exec(error)?.[1] ?? '')
  if (motivo) return motivo
  if (esTecnico(error) || /https?:\/\//.test(error)) return 'No se pudo completar la operación'
  return error.replace(/\s*\(HTTP\s*\d{3}\)\s*/g, '').trim()
}
