/*
 * Turns made-up outbox rows, errors and settings into the sentences a user reads, and compares
 * them word for word. Rows carry their payload and conflicts as JSON text and pass through
 * leerEntradaOutbox first, so that parsing is tested along with the wording. The last test also
 * holds the list of setting names complete.
 */
import { expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { ajusteDeEmpresa, empresaAFila } from '#data/settings/Empresa'
import { leerEntradaOutbox } from '#data/sync/EntradaOutbox'
import { nombreDeAjuste } from '#features/settings/nombresAjustes'
import { DE_TODOS } from '#features/settings/preferenciasCompartidas'
import { errorAmigable, textoAjustes, textoDisputas, tituloEntrada } from './textosCola'

// The order of the checks decides. A known HTTP code wins over the rest of the text, then comes a
// known reason in brackets, then whatever looks technical. 418 has no text of its own, and “(HTTP
// 418)” isn't a single word in brackets, so it is only cut off and “Timeout” stays. An unknown
// reason such as otra_cosa leaves the message whole.
test.each([
  ['', ''],
  ['HTTP 404 Not Found', 'Esta operación aún no está disponible en la nube'],
  ['Timeout (HTTP 418)', 'Timeout'],
  ['HTTP 503', 'El servidor no pudo completar la solicitud'],
  ['No se pudo guardar (sin_permiso)', 'Sin permiso para esta operación'],
  ['Falló https://x.mx', 'No se pudo completar la operación'],
  ['No se pudo guardar (datos_invalidos)', 'La nube no acepta estos datos: corrígelos, o descarta el cambio'],
  ['No se pudo guardar (sin_confirmar)', 'La nube no confirmó que lo guardó'],
  ['No se pudo guardar (otra_cosa)', 'No se pudo guardar (otra_cosa)'],
])('“%s” reads “%s”', (error, texto) => expect(errorAmigable(error)).toBe(texto))

// A description that merely repeats the key of the operation, or starts like a path, leaves the
// name alone. The slash in “1/2” and the point in “J.PEREZ” must not count as technical. “Cancelar
// venta A-120” already begins with the name and isn't given it twice. The last row is no sync_op
// and has no title, so it falls back to “Operación”.
test.each([
  ['sync_op', 'venta.abono', { descripcion: 'A-120 · Ana' }, 'Abono · A-120 · Ana'],
  ['sync_op', 'venta.cancelar', { descripcion: 'Cancelar venta A-120' }, 'Cancelar venta A-120'],
  ['sync_op', 'venta.crear', { descripcion: 'venta.crear' }, 'Venta'],
  ['sync_op', 'articulo.crear', { descripcion: 'TUBO PVC 1/2' }, 'Alta de artículo · TUBO PVC 1/2'],
  ['sync_op', 'cliente.crear', { descripcion: 'J.PEREZ' }, 'Alta de cliente · J.PEREZ'],
  ['sync_op', 'venta.crear', { descripcion: '/ventas/12' }, 'Venta'],
  ['sync_op', 'kit.guardar', { descripcion: 'Despensa', titulo: 'Kit' }, 'Kit · Despensa'],
  ['sync_op', 'lo.nuevo', { descripcion: 'Algo' }, 'Operación pendiente · Algo'],
  ['otra', 'x', {}, 'Operación'],
])('an entry %s %s %o is “%s”', (entityType, op, carga, titulo) => {
  const fila = {
    id: 1,
    entityType,
    op,
    localId: 'x',
    estado: 'pendiente',
    payloadJson: JSON.stringify(carga),
  }
  expect(tituloEntrada(leerEntradaOutbox(fila))).toBe(titulo)
})

test('who changed the same column later is told in words', () => {
  // Prices are kept without tax and shown with it: 34.48 becomes $40.00 and 36.206897 becomes
  // $42.00, while monto stays as it is, even when it comes as text. Objects and ids are never
  // spelled out, only whose value stayed.
  const disputas = [
    { campo: 'precio', ganador: 'servidor', valorServidor: 34.48, valorEquipo: 36.206897 },
    { campo: 'precio_mayoreo', ganador: 'servidor', valorServidor: 30.172414, valorEquipo: null },
    { campo: 'monto', ganador: 'servidor', valorServidor: 1250, valorEquipo: '1100.5' },
    { campo: 'nota', ganador: 'dispositivo', valorServidor: null, valorEquipo: 'Frágil' },
    { campo: 'direccion', ganador: 'dispositivo', valorServidor: 'Sur 2', valorEquipo: 'Sur 1' },
    { campo: 'edicion', ganador: 'servidor', valorServidor: 'a', valorEquipo: 'b' },
    { campo: 'valor', ganador: 'servidor', valorServidor: { crm: true }, valorEquipo: { crm: false } },
    { campo: 'activa', ganador: 'servidor', valorServidor: false, valorEquipo: true },
    // Nobody is signed in here who may know it.
    { campo: 'costo', ganador: 'servidor', valorServidor: 7, valorEquipo: 9 },
    { campo: 'id_cliente', ganador: 'servidor', valorServidor: nuevoUuid(), valorEquipo: null },
  ]
  const fila = { id: 1, entityType: 'sync_op', op: 'x', localId: 'x', estado: 'hecho', payloadJson: '{}' }
  // The value that stands comes first, whoever won: for precio that is the server's, for nota this
  // device's. The parts keep the order of the disputes.
  expect(textoDisputas(leerEntradaOutbox({ ...fila, conflictosJson: JSON.stringify(disputas) }))).toBe(
    'precio: quedó $40.00, de otro equipo, no $42.00 · precio de mayoreo: quedó $35.00, de otro equipo, no vacío · monto: quedó $1,250.00, de otro equipo, no $1,100.50 · nota: quedó Frágil, de este equipo, no vacío · dirección: quedó Sur 1, de este equipo, no Sur 2 · artículos y total: quedaron los de otro equipo · valor: quedó lo de otro equipo · activa: quedó no, de otro equipo, no sí · costo sin IVA: quedó lo de otro equipo · cliente: quedó lo de otro equipo',
  )
})

test('a setting is told in the words of its page', () => {
  // apagados_con has to vanish from the text, and a list of strings is joined with commas.
  const ajustes = {
    corteSemanaDesde: 3,
    pdfTema: '',
    deudas: true,
    apagados_con: { deudas: ['cobranza'] },
    clabe_fiscal: '0121',
    pieLineasAzules: ['A', 'B'],
  }
  expect(textoAjustes(ajustes)).toBe(
    'Semana del corte, desde: Miércoles · Tema de color: Automático (según giro) · Deudas: sí · CLABE (cuenta bancaria fiscal): 0121 · Líneas azules: A, B',
  )
  // Each shared preference and each column of the company needs a name in nombreDeAjuste, or
  // textoAjustes would show the bare column instead. A new setting without one fails here, and the
  // comparison with an empty list prints which it is.
  const columnas = [...DE_TODOS.map(({ nube }) => nube), ...Object.keys(empresaAFila(ajusteDeEmpresa))]
  expect(columnas.filter(columna => !nombreDeAjuste(columna))).toEqual([])
})
