/*
 * Shows a customer's automatic charges beside his tape in three ways: those due soon with buttons
 * to act on them, those that go into one subgroup as chips, and those waiting for a subgroup as
 * questions. All three filter the one shared list of charges by customer UUID. Dates and amounts
 * come from an agenda that the two visible parts take as a prop, while the third works on the tape
 * itself and opens the subgroup that was answered.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { intentar } from '#ui/dialogs/intentar'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { FilaLista } from '#ui/lists/FilaLista'
import { Seccion } from '#ui/pages/Seccion'
import { fechaDiaMesAnio, formatearDinero } from '#ui/text/formato'
import { AgendaCargos, textoDias } from '../charges/AgendaCargos'
import {
  abrirCargo,
  accionesCargo,
  adelantar,
  atenderCargoPausado,
  cobrarYa,
  nombreCargo,
} from '../charges/accionesCargo'
import {
  type CargoAuto,
  esperaSubgrupo,
  obtenerCargosAuto,
  textoFrecuencia,
} from '../charges/ListaCargosAuto'
import { mismoNombre } from '../ListaSubgrupos'
import type { CintaCliente } from './CintaCliente'

/**
 * Rows drawn at once. The heading still counts all: with 5 due, it says 5, three rows follow, and
 * the button offers "Ver 2 más".
 */
const MAXIMO = 3
const deCliente = (uuid: string) => obtenerCargosAuto().todos.filter(({ cliente }) => cliente === uuid)

/**
 * The agenda gets a function instead of an array, so it looks the charges up when it needs them
 * and doesn't hold on to the list of the moment it was made.
 */
export const useAgenda = (uuid: string): AgendaCargos =>
  useControlador('AgendaCargosCliente', () => new AgendaCargos(() => deCliente(uuid)))

/** What falls due within days: to be charged now, ahead, or on its date. */
export const PagosProximos = observer(({ uuid, agenda }: { uuid: string; agenda: AgendaCargos }) => {
  // UUIDs left to their own date. This is kept in the component alone: the charge itself stays as
  // it is, and is offered again once the component is mounted anew.
  const [aparte, setAparte] = useState<ReadonlySet<string>>(new Set())
  // Today's are on their way to the tape by themselves.
  const proximos = deCliente(uuid)
    .filter(cargo => agenda.esPronto(cargo) && agenda.dias(cargo) !== 0 && !aparte.has(cargo.idUuid))
    .sort((uno, otro) => agenda.dias(uno)! - agenda.dias(otro)!)
  // Has to stay below useState, as React needs the same hooks in each render.
  if (!proximos.length) return null
  // A new Set each time, since React skips the render when it gets the same object back.
  const dejar = ({ idUuid }: CargoAuto) => setAparte(antes => new Set([...antes, idUuid]))
  return (
    <Seccion
      titulo={proximos.length === 1 ? 'Pago próximo' : `Pagos próximos (${proximos.length})`}
      icono="event_repeat_outlined"
    >
      <div>
        {proximos.slice(0, MAXIMO).map(cargo => (
          <div key={cargo.idUuid}>
            <FilaLista
              completa
              titulo={nombreCargo(cargo)}
              datos={[cargo.grupo, textoDias(agenda.dias(cargo)), fechaDiaMesAnio(agenda.proximo(cargo)!)]}
              cifra={formatearDinero(agenda.importe(cargo))}
              alTocar={() => abrirCargo(cargo)}
              menu={[
                { icono: 'info_outlined', etiqueta: 'Ver detalle', alPresionar: () => abrirCargo(cargo) },
                ...accionesCargo(cargo, agenda.sigue(cargo), agenda.pagadoHasta(cargo) !== undefined),
              ]}
            />
            <div style={{ display: 'flex', flexWrap: 'wrap', gap: 4 }}>
              <Boton variante="tonal" etiqueta="Cobrar ya" alPresionar={() => cobrarYa(cargo)} />
              <Boton variante="texto" etiqueta="Por adelantado…" alPresionar={() => adelantar(cargo)} />
              <Boton variante="texto" etiqueta="Dejar a su fecha" alPresionar={() => dejar(cargo)} />
            </div>
          </div>
        ))}
      </div>
      {proximos.length > MAXIMO && (
        <Boton
          variante="texto"
          etiqueta={`Ver ${proximos.length - MAXIMO} más`}
          alPresionar={() => abrirRuta('/cobranza/cargos-auto', { consulta: { cliente: uuid } })}
        />
      )}
    </Seccion>
  )
})

/** Each says when it comes next: on a phone that takes a second line. */
const Cargos = styled(EnFila)({
  '& button': {
    height: 'auto',
    minHeight: 32,
    padding: '6px 13px',
    textAlign: 'start',
    whiteSpace: 'normal',
  },
})

/** What is charged into a subgroup by itself; a tap tells more of it. */
export const CargosDeSubgrupo = observer(
  ({ uuid, grupo, agenda }: { uuid: string; grupo: string; agenda: AgendaCargos }) => {
    const suyos = deCliente(uuid).filter(cargo => agenda.sigue(cargo) && mismoNombre(cargo.grupo, grupo))
    if (!suyos.length) return null
    return (
      <Cargos>
        {suyos.map(cargo => {
          const [proximo, pagado] = [agenda.proximo(cargo), agenda.pagadoHasta(cargo)]
          // A date that is missing leaves an empty entry, which the filter below drops before
          // joining, so no separator stands alone.
          const texto = [
            `${formatearDinero(agenda.importe(cargo))} ${nombreCargo(cargo)}`,
            textoFrecuencia(cargo).toLowerCase(),
            proximo && `próximo ${fechaDiaMesAnio(proximo)}`,
            pagado && `pagado hasta ${fechaDiaMesAnio(pagado)}`,
          ]
          return (
            <FichaFiltro
              key={cargo.idUuid}
              icono="event_repeat_outlined"
              etiqueta={texto.filter(Boolean).join(' · ')}
              activo={false}
              alCambiar={() => abrirCargo(cargo)}
            />
          )
        })}
      </Cargos>
    )
  },
)

/** Asks once a visit where a charge goes on whose subgroup is gone, one after the other. */
export const CargosEnPausa = observer(({ cinta, uuid }: { cinta: CintaCliente; uuid: string }) => {
  // A ref, as noting a charge here needn't render; the change of `ocupado` does that.
  const preguntados = useRef(new Set<string>())
  const [ocupado, setOcupado] = useState(false)
  // The first one not asked about yet, in the order of the list. With A and B waiting, B is found
  // as soon as A is noted, but has to wait until `ocupado` is false again.
  const pendiente = deCliente(uuid).find(
    cargo => esperaSubgrupo(cargo) && !preguntados.current.has(cargo.idUuid),
  )
  useEffect(() => {
    if (!pendiente || ocupado) return
    // Noted before the answer is there, so a charge that was dismissed or failed isn't asked about
    // again while this stays mounted.
    preguntados.current.add(pendiente.idUuid)
    setOcupado(true)
    void intentar(async () => {
      const grupo = await atenderCargoPausado(pendiente)
      // Without a subgroup in the answer the tape stays where it is; choosing one also ends the
      // editing of a line.
      if (grupo) cinta.elegir(grupo)
    }).finally(() => setOcupado(false))
  }, [pendiente, ocupado, cinta])
  return null
})
