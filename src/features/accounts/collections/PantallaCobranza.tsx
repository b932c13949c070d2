/*
 * Draws the collection list and starts everything that can be done about a debt. Rows, order,
 * filters and lateness come from one `Cartera`, which the page, its rows and its actions share;
 * rows are observers, so they redraw as notes and tape charges are read. A tap or the pay action
 * ends in `abonar` with the customer and, where the search names a folio, that note. `leida` keeps
 * rows and taps from taking unread notes for none, and the debt report waits for `carga` for the
 * same reason.
 */
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { RetratoCliente } from '#business/customer/RetratoCliente'
import { nombreVisible, otroNombre } from '#business/customer/textosCliente'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { reporteDeLista } from '#business/paper/reporteDeLista'
import { redondear2 } from '#data/database/valores'
import { elegirCliente } from '#features/customers/puertas'
import { generarPdfYAbrir } from '#features/documents/puertas'
import { abrirWhatsApp } from '#features/notifications/puertas'
import { abrirHistorialAbonos } from '#features/sales/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { copiarCampo, mostrarAviso } from '#ui/dialogs/avisos'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { esPantallaAncha, usePantallaAncha } from '#ui/pantalla'
import { formatearDinero } from '#ui/text/formato'
import { estadoCuentaCliente } from '../documentosCliente'
import { Cartera } from './Cartera'
import { elegirDeudor, textoNota } from './elegirDeudor'

/**
 * The note that he came with is ready to be paid, or to have its receipt printed again: beside his others, or where there is no room
 * for that on its own page, from which one comes back to them.
 */
function abonar({ idUuid: id }: Cliente, nota?: ResumenVenta): void {
  // The width is asked once, so exactly one of the two ways carries the note: in the query of the
  // payment page on a wide screen, on a page of its own otherwise. Spreading undefined or false
  // adds no `venta` to the query.
  const alLado = esPantallaAncha()
  void abrirRuta('/cobranza/abonar', { consulta: { id, ...(nota && alLado && { venta: nota.idUuid }) } })
  // Must come after the payment page is opened: the note lies on top of it, and going back leads
  // there.
  if (nota && !alLado) void abrirRegistro('/abonos-venta', nota)
}

/** Whom a search has left alone is meant; among several somebody says who. */
async function abonarVisible(cartera: Cartera): Promise<void> {
  // These are the rows left by search and filters together. One row is taken as the answer; none
  // or several lead to the picker.
  const { visibles, busqueda } = cartera.lista
  const [cliente] = visibles
  if (cliente && visibles.length === 1) return abonar(cliente, cartera.notaBuscada(cliente))
  // The picker starts with the same text but has its own `Cartera`, which also finds by name those
  // who owe nothing. The note comes from the search as it stood there, which may differ from the
  // one on this page. Without a choice nothing is opened.
  const elegido = await elegirDeudor(busqueda)
  if (elegido) abonar(elegido.cliente, elegido.nota)
}

/**
 * A name of blanks alone gives "Hola cliente". The amount is the whole balance, not just the part
 * that is overdue.
 */
const recordatorio = ({ nombreCliente, deudaCliente }: Cliente) =>
  `Hola ${nombreCliente.trim() || 'cliente'}, le escribimos de su cuenta pendiente por ${formatearDinero(deudaCliente)}.`

/** Reminds him; without a number the text is ready to be pasted anywhere. */
async function recordar(cliente: Cliente): Promise<void> {
  const texto = recordatorio(cliente)
  // Trimming only decides whether there is a number; it is handed over as it was typed.
  if (cliente.telefonoCliente.trim()) return abrirWhatsApp(cliente.telefonoCliente, texto)
  mostrarAviso('Cobro', 'El cliente no tiene teléfono. Copia el texto manualmente.', {
    accion: { etiqueta: 'Copiar', alPresionar: () => void copiarCampo('Mensaje de cobro', texto) },
  })
}

const abrirCinta = (cliente: Cliente) => abrirRegistro('/cobranza/cinta', cliente)

/** For what is owed without a sale: he lands on the customer's tape, where it is typed. */
async function agregarDeuda(): Promise<void> {
  const cliente = await elegirCliente({ titulo: 'Cliente para deuda' })
  if (cliente) await abrirCinta(cliente)
}

/**
 * One list for both layouts: buttons on a wide screen, a menu on a narrow one.
 */
const accionesDeudor = (cliente: Cliente) => [
  { icono: 'receipt_long_outlined', etiqueta: 'Cinta de cuentas', alPresionar: () => abrirCinta(cliente) },
  { icono: 'chat_outlined', etiqueta: 'WhatsApp cobro', alPresionar: () => recordar(cliente) },
  {
    icono: 'picture_as_pdf_outlined',
    etiqueta: 'Estado de cuenta PDF',
    alPresionar: () => estadoCuentaCliente(cliente),
  },
]

/** Everybody who owes, whatever is filtered. */
async function relacionDeudas(cartera: Cartera): Promise<void> {
  // Before this the number of notes and the days late could still be 0 for somebody who has both.
  await cartera.carga
  // `toSorted` makes a copy, since `deudores` is also what the list on screen is built from.
  // `diasAtraso` is an arrow function and can be handed over bare; `notasDe` needs its object,
  // hence the wrapper.
  await generarPdfYAbrir({
    ...reporteDeLista(
      cartera.deudores.toSorted((uno, otro) => otro.deudaCliente - uno.deudaCliente),
      {
        titulo: 'Relación de deudas',
        nombreArchivo: 'relacion_deudas',
        columnas: [
          { clave: 'idCliente', etiqueta: '#', ancho: 0.9 },
          { clave: 'nombre', etiqueta: 'Cliente', ancho: 3.5, valor: nombreVisible },
          { clave: 'notas', etiqueta: 'Notas', formato: 'entero', valor: c => cartera.notasDe(c) },
          { clave: 'atraso', etiqueta: 'Días', formato: 'entero', valor: cartera.diasAtraso },
          { clave: 'deudaCliente', etiqueta: 'Saldo', ancho: 1.4, formato: 'moneda', suma: true },
        ],
      },
    ),
    subtitulo: contar(cartera.deudores.length, ['cliente', 'clientes']),
  })
}

const notasEnTexto = (cuantas: number) =>
  cuantas === 0 ? 'Sin notas activas' : cuantas === 1 ? '1 nota activa' : `${cuantas} notas activas`

/**
 * Each row observes for itself what it reads of `cartera`.
 */
const Deudor = observer(({ cliente, cartera }: { cliente: Cliente; cartera: Cartera }) => {
  const ancha = usePantallaAncha()
  // Whole days since the oldest unpaid thing fell due: 12 days ago shows "12 d atraso" in the
  // error tone. Due today or later gives 0, and the row says just "Saldo".
  const dias = cartera.diasAtraso(cliente)
  // The searched folio takes the place of the number of notes, which is held back until they are
  // read. `parte` measures against the largest debt: 250 of 1000 gives 0.25, and `|| 1` avoids
  // dividing by zero when nobody owes.
  return (
    <FilaLista
      inicio={<RetratoCliente nombre={nombreVisible(cliente)} />}
      titulo={nombreVisible(cliente)}
      datos={[
        otroNombre(cliente),
        textoNota(cartera.notaBuscada(cliente)) || (cartera.leida && notasEnTexto(cartera.notasDe(cliente))),
        cliente.saldoFavor > 0 && `A favor ${formatearDinero(cliente.saldoFavor)}`,
      ]}
      cifra={formatearDinero(cliente.deudaCliente)}
      estado={dias > 0 ? `${dias} d atraso` : 'Saldo'}
      tono={dias > 0 ? 'error' : 'normal'}
      parte={cliente.deudaCliente / (cartera.mayorDeuda || 1)}
      botones={ancha ? accionesDeudor(cliente) : []}
      menu={ancha ? [] : accionesDeudor(cliente)}
    />
  )
})

/** Who owes, and the way to collect it. */
export default observer(function PantallaCobranza() {
  // Without `conTodos` a name finds debtors only; somebody who owes nothing appears solely by the
  // whole folio of a note he has paid.
  const cartera = useControlador('Cartera', () => new Cartera())
  // Counts all debtors, not the filtered rows, so paying and the report stay at hand when a search
  // finds nobody.
  const hayDeudores = cartera.deudores.length > 0
  // The total in the foot counts a negative balance as 0, so it doesn't lessen what others owe:
  // 120, 80 and -15 come to 200. It is rounded once, after adding up.
  return (
    <PaginaLista
      lista={cartera.lista}
      titulo="Cobranza"
      icono="payments_outlined"
      registros={['cliente', 'clientes']}
      pista="Buscar cliente o folio"
      alta={
        llevaCuentas()
          ? { icono: 'person_add_outlined', etiqueta: 'Agregar deuda', alPresionar: agregarDeuda }
          : undefined
      }
      acciones={[
        hayDeudores &&
          llevaCuentas() && {
            icono: 'payments_outlined',
            etiqueta: 'Abonar',
            estilo: 'destacado' as const,
            alPresionar: () => abonarVisible(cartera),
          },
        hayDeudores && {
          icono: 'picture_as_pdf_outlined',
          etiqueta: 'Relación de deudas PDF',
          alPresionar: () => relacionDeudas(cartera),
        },
        {
          icono: 'event_repeat_outlined',
          etiqueta: 'Cargos automáticos',
          alPresionar: () => abrirRuta('/cobranza/cargos-auto'),
        },
        { icono: 'history', etiqueta: 'Historial de abonos', alPresionar: abrirHistorialAbonos },
      ]}
      nombre={nombreVisible}
      dibujar={cliente => <Deudor cliente={cliente} cartera={cartera} />}
      // Without a note there is nothing to be paid but his tape.
      alAbrir={cliente => {
        const nota = cartera.notaBuscada(cliente)
        // While the notes are unread their number is 0 for everybody, so a tap then goes to the
        // payment page instead of the tape.
        return nota || cartera.notasDe(cliente) || !cartera.leida
          ? abonar(cliente, nota)
          : abrirCinta(cliente)
      }}
      pie={clientes =>
        `Total a recuperar ${formatearDinero(redondear2(clientes.reduce((suma, c) => suma + Math.max(0, c.deudaCliente), 0)))}`
      }
      vacio={{
        icono: 'task_alt',
        titulo: 'Nadie debe por ahora',
        mensaje:
          'Cuando vendas a crédito o registres una deuda, los clientes aparecerán aquí con su saldo pendiente.',
      }}
    />
  )
})
