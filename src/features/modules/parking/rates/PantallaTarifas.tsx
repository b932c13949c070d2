/*
 * Screen to edit the parking rates, with a live example of what they come to. The editor hands one
 * form to both columns: the fields write into it, and the simulation reads its texts, turns them
 * into a rate and runs the real price calculation on that. Nothing shown in the simulation has to
 * be saved first.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Par } from '#ui/fields/Par'
import { Campos } from '#ui/forms/Campos'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { mientrasSeLeen } from '#ui/pages/useRegistro'
import { formatearDinero } from '#ui/text/formato'
import { calcularCobro } from '../calcularCobro'
import { obtenerTarifas } from '../Tarifa'
import { camposTarifa, nuevoFormularioTarifa, tarifaEscrita } from './formularioTarifa'

/**
 * Any moment would do, since the price depends only on the time between entry and exit.
 */
const ENTRADA = new Date(2026, 11, 14, 10)
/**
 * Label, minutes parked, and whether the ticket is lost. The lost one needs no minutes because its
 * price doesn't depend on them.
 */
const EJEMPLOS = [
  ['15 min', 15, false],
  ['2:30 h', 150, false],
  ['Boleto perdido', 0, true],
] as const

const Simulacion = observer(({ de }: { de: ReturnType<typeof nuevoFormularioTarifa> }) => {
  // A field that is empty or can't be read yet counts with its current rate, so the examples keep
  // showing amounts while somebody types. With a first hour of 25, fractions of 10 per 30 minutes
  // and 10 minutes of tolerance they are $25 and $55.
  const tarifa = tarifaEscrita(de.datos)
  return (
    <Seccion
      titulo="Simulación automática (Auto)"
      icono="calculate"
      subtitulo="Lo que se cobraría con estas tarifas"
    >
      {EJEMPLOS.map(([titulo, minutos, perdido]) => {
        const salida = new Date(+ENTRADA + minutos * 60_000)
        const { importe, detalle } = calcularCobro(
          { entrada: ENTRADA, tipoVehiculo: 'auto' },
          salida,
          tarifa,
          perdido,
        )
        return (
          <div key={titulo}>
            {titulo}: <strong>{formatearDinero(importe)}</strong>
            {!perdido && ` (${detalle})`}
          </div>
        )
      })}
    </Seccion>
  )
})

const Editor = () => {
  const de = useControlador('FormularioTarifa', nuevoFormularioTarifa)
  return (
    <PaginaFormulario
      de={de}
      titulo="Tarifas de estacionamiento"
      icono="price_change_outlined"
      etiqueta="Guardar tarifas"
      alGuardar={() => avisarHecho('Tarifas de estacionamiento guardadas.')}
      columna1={
        <Seccion
          titulo="Tarifas y capacidad"
          icono="local_parking"
          subtitulo="Lo que paga el cliente: primera hora, fracciones, tolerancia, boleto perdido y cajones."
        >
          <Par>
            <Campos de={de} nombres={camposTarifa} />
          </Par>
        </Seccion>
      }
      columna2={<Simulacion de={de} />}
    />
  )
}

/** What parking costs, and what that comes to. */
export default observer(function PantallaTarifas() {
  const tarifas = obtenerTarifas()
  // The form copies the rates into texts when it is created. Built before the list has loaded, it
  // would start from the defaults instead of the stored rates.
  return tarifas.cargada ? (
    <Editor />
  ) : (
    <PaginaSinRegistro
      titulo="Tarifas de estacionamiento"
      icono="price_change_outlined"
      estado={mientrasSeLeen(tarifas)}
    />
  )
})
