/*
 * Lists what was charged and paid on the tapes, of all customers or of one. A
 * `HistorialMovimientos` made here gets the functions that name and label its movements and the
 * filters, and `PanelHistorial` draws it. A tap on a movement leads to the tape it belongs to, and
 * a text that was already being looked for is passed on to the list.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect } from 'react'
import { nombreVisible, todosSusNombres } from '#business/customer/textosCliente'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { HistorialMovimientos, type MovimientoHistorial } from '../HistorialMovimientos'
import { PanelHistorial } from '../PanelHistorial'
import { enQueFactura } from './candado'

/** What he owed and paid is still his once he was deleted. */
const nombreDe = (uuid: string) => {
  // Asks for the kept record, so a deleted customer still goes by his name; the fixed text is left
  // for one of whom nothing is found.
  const cliente = buscar('ListaClientes').guardado(uuid)
  return cliente ? nombreVisible(cliente) : 'Cliente eliminado'
}

/**
 * The order of the cases matters: an opening balance is told as such whatever its sign. After it,
 * 50 is a charge, -50 with EFECTIVO reads "Pago con efectivo", and -50 without a method is a
 * discount.
 */
const etiqueta = ({ cantidad, metodo, tipo, factura }: MovimientoHistorial) => {
  if (tipo === 'INICIAL') return 'Saldo anterior'
  if (cantidad > 0) return `Cargo${enQueFactura({ factura })}`
  return metodo ? `Pago con ${metodo.toLowerCase()}` : 'Descuento'
}

const CINTA = '/cobranza/cinta'

/**
 * A missing or empty group is left out of the query altogether, so the tape opens without a chosen
 * subgroup.
 */
const abrirCinta = ({ de, grupo }: { de: string; grupo?: string }) =>
  abrirRuta(CINTA, { consulta: { id: de, ...(grupo && { grupo }) } })

const DE_TODOS = { mensaje: 'Aquí verás lo que se anota y se paga en las cintas de los clientes.' }

/** What he owes of his notes is no line of it: only the tape itself shows all of it together. */
const deUno = (cliente: string) => ({
  mensaje: 'Aquí verás lo que se anota y se paga en su cinta. Lo que compró a crédito está en Ventas.',
  ...(seLeOfrece(CINTA) && {
    textoBoton: 'Abrir su cinta',
    alPulsar: () => abrirCinta({ de: cliente }),
  }),
})

interface Props {
  /** The way back to the sales. */
  controles?: ReactNode
  /** UUID: his tape alone. */
  cliente?: string
  /** What somebody was looking for before he came here. */
  buscado?: string
}

export const PanelCinta = observer(({ controles, cliente, buscado }: Props) => {
  const historial = useControlador(
    'HistorialCintas',
    () =>
      new HistorialMovimientos('cinta', {
        nombre: nombreDe,
        otrosNombres: todosSusNombres,
        solo: cliente,
        etiqueta,
        filtros: [
          { clave: 'todo', grupo: 'tipo', etiqueta: 'Todo' },
          { clave: 'cargos', grupo: 'tipo', etiqueta: 'Cargos', pasa: ({ cantidad }) => cantidad > 0 },
          { clave: 'pagos', grupo: 'tipo', etiqueta: 'Pagos', pasa: ({ cantidad }) => cantidad < 0 },
        ],
      }),
  )
  // The search is set after drawing, as it changes the controller. An empty `buscado` does nothing
  // and leaves whatever the list is searching for.
  useEffect(() => {
    if (buscado) historial.lista.buscar(buscado)
  }, [historial, buscado])
  return (
    <PanelHistorial
      historial={historial}
      pista={cliente ? 'Buscar concepto o importe' : 'Buscar cliente, concepto o importe'}
      nota="No son ventas. Los pagos cuentan en tu corte, como abonos."
      controles={controles}
      entra={({ cantidad }) => cantidad < 0}
      alAbrir={abrirCinta}
      vacio={{ titulo: 'Sin renglones de Cinta', ...(cliente ? deUno(cliente) : DE_TODOS) }}
    />
  )
})
