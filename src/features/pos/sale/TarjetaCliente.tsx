/*
 * Gives a sale its buyer and his way of paying. The hook useQuienCompra keeps the state of the
 * name field: whether a search is on, which customer is marked and which name stood there before.
 * Typing writes to the buyer at once and searches; a customer taken by key, click or dialog passes
 * through elegir, which remembers him, puts him on the ticket and calls alElegir. The rest of the
 * card reads the same buyer and shows invoice name, price level, fleet and credit.
 */
import { styled } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, type Ref, useState } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { esNombrePublicoGeneral, PUBLICO_GENERAL } from '#business/customer/publicoGeneral'
import { buscarClientes } from '#features/customers/buscarClientes'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { marca } from '#nav/keyboard/marcas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import type { ControladorVenta } from '../ControladorVenta'
import { elegirComprador } from '../preguntas'
import { SelectorUnidadFlota } from './SelectorUnidadFlota'

/**
 * The list of customers hangs from the name row and lies over what follows, so opening it moves
 * nothing. In that row the field takes all the width the buttons leave, and minWidth 0 lets it
 * shrink.
 */
const Marco = styled('section')(({ theme: { palette, zIndex } }) => ({
  display: 'grid',
  gap: 8,
  '& .nombre': { position: 'relative', display: 'flex', alignItems: 'end', gap: 4 },
  '& .nombre > :not(button)': { flex: 1, minWidth: 0 },
  '& .hallados': {
    position: 'absolute',
    zIndex: zIndex.appBar,
    top: 'calc(100% + 4px)',
    left: 0,
    right: 0,
    padding: 6,
    borderRadius: 12,
    border: `1px solid ${palette.marca.contorno}`,
    backgroundColor: palette.marca.dialogo,
    boxShadow: '0 12px 32px #00000033',
  },
  '& .hallado': {
    display: 'block',
    width: '100%',
    minHeight: 44,
    padding: '6px 10px',
    borderRadius: 10,
    textAlign: 'start',
  },
  '& .hallado:hover': { backgroundColor: palette.action.hover },
  '& .hallado[aria-selected=true]': { backgroundColor: palette.marca.suave, color: palette.marca.enSuave },
  '& small': { display: 'block', fontSize: 13, color: palette.text.secondary },
  '& .pago': { display: 'flex', alignItems: 'center', gap: 10, flexWrap: 'wrap' },
  '& .pago button': { minHeight: 40, textTransform: 'none' },
}))

/**
 * Keyed by the nivelPrecio of a profile. A level that isn't here, or none, gives undefined, and
 * the card then shows no label for it.
 */
const NIVELES: Record<string, string> = {
  mecanico: 'MECÁNICO',
  taller: 'TALLER',
  flotilla: 'FLOTILLA',
  mayoreo: 'MAYOREO',
}

interface PropsCliente {
  caja: ControladorVenta
  /**
   * Goes down to the input itself, so that whoever draws the card can reach it.
   */
  refCampo: Ref<HTMLInputElement>
  /** A customer was chosen: time for the articles. */
  alElegir: () => void
}

interface PropsHallados {
  /**
   * In the order in which the arrows walk through them: senalado is an index into this list.
   */
  hallados: readonly Cliente[]
  /** The keys are on this one. */
  senalado: number
  alElegir: (cliente: Cliente) => void
}

/**
 * The press of the mouse is prevented so that the field keeps the focus. Otherwise leaving it
 * would close the list before the click arrived, and nobody would be chosen. The entries are out
 * of the Tab order, as the arrows lead to them from the field.
 */
const Hallados = ({ hallados, senalado, alElegir }: PropsHallados) => (
  <div className="hallados" role="listbox" aria-label="Clientes encontrados">
    {hallados.map((cliente, i) => {
      const nombre = cliente.aliasCliente.trim() || cliente.nombreCliente
      // Shown only if it differs from the name above it, whatever the case: "Taller Sol" and
      // "TALLER SOL" count as one.
      const factura = cliente.nombreFacturacion.trim()
      return (
        <button
          key={cliente.idUuid}
          type="button"
          role="option"
          aria-selected={i === senalado}
          className="hallado"
          tabIndex={-1}
          onMouseDown={evento => evento.preventDefault()}
          onClick={() => alElegir(cliente)}
          {...marca('tarjeta', nombre)}
        >
          {nombre}
          {factura && factura.toUpperCase() !== nombre.toUpperCase() && <small>Factura: {factura}</small>}
          {cliente.telefonoCliente && <small>Tel. {cliente.telefonoCliente}</small>}
        </button>
      )
    })}
  </div>
)

/** Until something is typed, Enter means nobody of those who are only offered. */
const NADIE = -1

/** Whom the typed name may mean: the arrows lead through them, and Esc back to whoever stood there before. */
function useQuienCompra({ caja, alElegir }: Pick<PropsCliente, 'caja' | 'alElegir'>) {
  const { comprador } = caja.actual
  // Closing the list means setting this to false, since without it no search is made and hallados
  // is empty.
  const [buscando, setBuscando] = useState(false)
  // An index into hallados, or NADIE.
  const [senalado, setSenalado] = useState(0)
  /** The name that stood there when somebody came into the field. */
  const [previo, setPrevio] = useState<{ de: typeof comprador; nombre: string }>()
  const publico = esNombrePublicoGeneral(comprador.nombre)
  // The name of the general public is no search. An empty text stands in for it, which offers
  // those who bought last.
  const hallados = buscando ? buscarClientes(publico ? '' : comprador.nombre) : []

  // The ticket on screen is the default. After a dialog para names the one for which the question
  // was asked. Without a customer the list only closes.
  const elegir = (cliente: Cliente | undefined, para = caja.actual) => {
    setBuscando(false)
    if (!cliente) return
    obtenerServicioClientes().recordar(cliente)
    void caja.seleccionarCliente(cliente, para)
    // At once: a moment later somebody may be writing in another field.
    alElegir()
  }
  const teclear = (evento: KeyboardEvent<HTMLElement>) => {
    // Other keys give undefined here and go on to the field untouched.
    const paso = { ArrowDown: 1, ArrowUp: -1 }[evento.key]
    if (hallados.length === 0 || !paso) return
    // NADIE is -1. Going down, -1 + 1 gives the first. Going up, -1 - 1 would skip the last of the
    // list, so the step starts from 0: of three, (0 - 1 + 3) % 3 = 2.
    const desde = senalado === NADIE && paso < 0 ? 0 : senalado
    // Adding the length keeps the sum from going below zero, and the remainder leads from the last
    // back to the first: (2 + 1 + 3) % 3 = 0.
    setSenalado((desde + paso + hallados.length) % hallados.length)
    // Keeps the caret from jumping to the start or end of the text; the next call keeps the key
    // from handlers further up.
    evento.preventDefault()
    evento.stopPropagation()
  }
  // Second thoughts lead back to the articles, and not out of the till.
  const dejar = () => {
    // Another ticket may have come on screen since.
    if (previo?.de === comprador) comprador.escribirNombre(previo.nombre)
    alElegir()
  }
  // Active only between coming into the field and leaving it, when previo is set. At other times
  // this Esc isn't in force.
  useAtajos(
    11,
    [{ tecla: 'Escape', accion: dejar, etiqueta: 'Dejar al cliente', alEscribir: true, enBarra: false }],
    { titulo: 'Cliente', activo: previo !== undefined },
  )
  const manejo = {
    alCambiar: (nombre: string) => {
      // Written to the buyer with each letter, so a name that fits no customer can remain on the
      // ticket.
      comprador.escribirNombre(nombre)
      setBuscando(true)
      // With text the first one found is marked, and Enter takes him. In an emptied field the list
      // is only an offer again.
      setSenalado(nombre.trim() ? 0 : NADIE)
    },
    alEntrar: () => {
      // The buyer is kept along with his name, since another ticket may be on screen when the
      // field is left or Esc pressed.
      setPrevio({ de: comprador, nombre: comprador.nombre })
      setSenalado(NADIE)
      // A name already given opens no list until somebody types.
      if (publico) setBuscando(true)
    },
    alSalir: () => {
      setBuscando(false)
      setPrevio(undefined)
      // Whose field was left: another ticket may be on screen already.
      const { de } = previo ?? { de: comprador }
      // Nobody is left with a blank name: it turns into that of the general public.
      if (!de.nombre.trim()) de.fijarNombre(PUBLICO_GENERAL)
    },
    alTeclear: teclear,
    // With NADIE marked, or an empty list, hallados[senalado] is undefined. Enter then goes on to
    // the articles with the name as it stands.
    alEnviar: () => (hallados[senalado] ? elegir(hallados[senalado]) : alElegir()),
  }
  // vacio has the field drawn empty while the general public is the buyer and a search is on, so
  // that typing doesn't add letters to that name.
  return { manejo, vacio: publico && buscando, hallados, senalado, elegir }
}

/** His name, as it is typed or found. */
const QuienCompra = observer(({ caja, refCampo, alElegir }: PropsCliente) => {
  // On a note on credit the buyer is fixed: the field is read-only and neither button is there.
  const { comprador, notaCredito } = caja.actual
  const { manejo, vacio, hallados, senalado, elegir } = useQuienCompra({ caja, alElegir })
  return (
    <div className="nombre">
      <CampoTexto
        etiqueta="Cliente (alias)"
        pista="Alias o nombre del cliente"
        valor={vacio ? '' : comprador.nombre}
        {...manejo}
        soloLectura={notaCredito}
        deNuevo
        icono="person_outlined"
        refCampo={refCampo}
      />
      {!notaCredito && (
        <BotonIcono
          icono="person_search_outlined"
          etiqueta="Opciones de cliente"
          alPresionar={async () => {
            // The answer comes back with the ticket it was asked for. With no result at all,
            // elegir gets undefined and chooses nobody.
            const dicho = await caja.lineas.preguntar(() => elegirComprador(comprador.nombre))
            // After the dialog has given the focus back.
            requestAnimationFrame(() => elegir(dicho?.respuesta, dicho?.para))
          }}
        />
      )}
      {!notaCredito && !esNombrePublicoGeneral(comprador.nombre) && (
        <BotonIcono
          icono="groups_outlined"
          etiqueta="Público general"
          alPresionar={comprador.fijarPublicoGeneral}
        />
      )}
      {hallados.length > 0 && <Hallados hallados={hallados} senalado={senalado} alElegir={elegir} />}
    </div>
  )
})

/** Whether he pays now or later, and up to how much. */
const ComoPaga = observer(({ caja }: Pick<PropsCliente, 'caja'>) => {
  const { comprador, notaCredito } = caja.actual
  // Without a customer on file, or without a balance on him, this is 0 and the line about it isn't
  // drawn.
  const { saldoFavor: aFavor = 0 } = comprador.cliente ?? {}
  // Who may not buy on credit gets no choice of payment, but at most the button that leads to it,
  // and only where caja.seFia allows.
  if (!comprador.puedeComprarACredito)
    return (
      caja.seFia && (
        <div className="pago">
          <Boton
            variante="texto"
            icono="credit_score_outlined"
            etiqueta="Vender a crédito"
            alPresionar={caja.fiar}
          />
        </div>
      )
    )
  // Pressing the chosen button again hands over null, which is dropped so that one way of paying
  // stays chosen. Who buys only against his own balance sees that amount; the others see their
  // credit and, if above 0, the balance as well.
  return (
    <div className="pago">
      <ToggleButtonGroup
        exclusive
        size="small"
        color="primary"
        aria-label="Pago"
        disabled={notaCredito}
        value={comprador.formaPago}
        onChange={(_, formaPago) => formaPago && void caja.cambiarFormaPago(formaPago)}
      >
        <ToggleButton value="CONTADO">Contado</ToggleButton>
        <ToggleButton value="CREDITO">Credito</ToggleButton>
      </ToggleButtonGroup>
      <span>
        {comprador.soloConSaldo ? (
          <strong>Saldo a favor: {formatearDinero(aFavor)}</strong>
        ) : (
          <strong>Credito: {formatearDinero(comprador.creditoDisponible)}</strong>
        )}
        {!comprador.soloConSaldo && aFavor > 0 && (
          <small>Cuenta con {formatearDinero(aFavor)} a su favor</small>
        )}
      </span>
    </div>
  )
})

/** Who buys, and whether he pays now. */
export const TarjetaCliente = observer((props: PropsCliente) => {
  const { caja } = props
  const { comprador, vence } = caja.actual
  // Who has one may be noted though it counts for nothing now.
  const tarifa = moduloEnUso('niveles_precio_cliente') && NIVELES[comprador.perfil?.nivelPrecio ?? '']
  // Who else may buy on the account, and the day it falls due, matter only when this sale is on
  // credit; for a cash sale both are left out.
  return (
    <Marco aria-label="Cliente">
      <QuienCompra {...props} />
      {comprador.nombreFacturacion && <small>Factura: {comprador.nombreFacturacion}</small>}
      {tarifa && <EtiquetaEstado texto={`Tarifa: ${tarifa}`} activa />}
      <SelectorUnidadFlota venta={caja.actual} />
      <ComoPaga caja={caja} />
      {comprador.esCredito && comprador.autorizados && (
        <small>Pueden comprar a su cuenta: {comprador.autorizados}</small>
      )}
      {comprador.esCredito && vence && <small>Vence el {fechaCorta(vence)}</small>}
    </Marco>
  )
})
