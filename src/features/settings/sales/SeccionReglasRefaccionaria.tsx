/*
 * Draws the counter rules that a company settles for orders, cores and returns, and saves each one
 * as its field is changed. The values come from reglasRefaccionaria() and go back through
 * fijarRegla, one rule at a time, so there is no form to submit. Which fields appear depends on
 * the three modules asked for at the top of the section, and the electrical rule and its legend
 * come together with returns. The components are observers, so a field follows a rule that changes
 * elsewhere.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import {
  fijarRegla,
  NUMEROS,
  type ReglaElectrica,
  reglasRefaccionaria,
} from '#features/autoparts/reglasRefaccionaria'
import { vendeParaAutos } from '#features/autoparts/vendeParaAutos'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { Par } from '#ui/fields/Par'
import { Ajuste } from '#ui/pages/Ajuste'
import { Seccion } from '#ui/pages/Seccion'
import { enUnaFrase } from '#ui/text/enUnaFrase'
import { puedeEditarEmpresa } from '../company/formularioEmpresa'
import { NOMBRES_AJUSTES } from '../nombresAjustes'
import { CampoRegla } from './CampoRegla'

/**
 * Typed over the whole union: a new ReglaElectrica without its label here doesn't compile.
 */
const ELECTRICAS: Readonly<Record<ReglaElectrica, string>> = {
  pin: 'Con autorización del encargado',
  prohibido: 'Nunca se aceptan',
}

const Numero = observer(
  ({ regla, etiqueta, unidad }: { regla: keyof typeof NUMEROS; etiqueta: string; unidad: string }) => {
    // Goes by the presence of the key conDecimales, not by its value. Without it 12.9 becomes 12,
    // cut and not rounded. Both guardar and decir pass through here, so the number told is the one
    // saved.
    const entero = (valor: number) => ('conDecimales' in NUMEROS[regla] ? valor : Math.trunc(valor))
    return (
      <CampoRegla
        etiqueta={etiqueta}
        vigente={reglasRefaccionaria()[regla]}
        desde={NUMEROS[regla].desde}
        hasta={NUMEROS[regla].hasta}
        guardar={valor => fijarRegla(regla, entero(valor))}
        decir={valor => `${entero(valor)} ${unidad}`}
      />
    )
  },
)

/**
 * Undefined means that nothing was typed and the saved text shows. An emptied field is '' and
 * stays empty, since ?? passes over undefined but not over ''; it is then saved as no legend.
 */
const Leyenda = observer(() => {
  const { leyendaElectrica: vigente } = reglasRefaccionaria()
  const [escrita, setEscrita] = useState<string>()
  const guardar = async () => {
    // Enter and leaving the field both come here. Blanks at the ends alone are no change, and once
    // a save is done escrita is undefined, so leaving after it writes nothing more.
    if (escrita !== undefined && escrita.trim() !== vigente)
      await fijarRegla('leyendaElectrica', escrita.trim())
    // Reached after the write: if that fails, what was typed stays in the field.
    setEscrita(undefined)
  }
  return (
    <CampoTexto
      etiqueta={NOMBRES_AJUSTES.leyenda_partes_electricas}
      valor={escrita ?? vigente}
      deshabilitado={!puedeEditarEmpresa()}
      alCambiar={setEscrita}
      alEnviar={guardar}
      alSalir={guardar}
    />
  )
})

/** What a shop of parts settles once, for orders, used parts and what comes back. */
export const SeccionReglasRefaccionaria = observer(() => {
  // The names on the left take the results by position, so both lists must keep the same order.
  const [encargos, cascos, cambios] = (['encargos_mostrador', 'cascos_cambio', 'cambios'] as const).map(
    moduloEnUso,
  )
  // Past this point at least one module is in use, so the subtitle has something to name.
  if (!encargos && !cascos && !cambios) return null
  return (
    <Ajuste nombre="reglasRefaccionaria">
      <Seccion
        titulo={cascos || vendeParaAutos() ? 'Reglas de la refaccionaria' : 'Reglas de mostrador'}
        icono="rule"
        subtitulo={`${enUnaFrase([encargos && 'encargos', cascos && 'cascos', cambios && 'lo que regresa al mostrador'])}, igual en todas las cajas.`}
      >
        {encargos && (
          <Par>
            <Numero regla="anticipoEncargo" etiqueta={NOMBRES_AJUSTES.anticipo_min_encargo_pct} unidad="%" />
            <Numero regla="diasEncargo" etiqueta={NOMBRES_AJUSTES.dias_vigencia_encargo} unidad="días" />
          </Par>
        )}
        {cascos && (
          <Numero regla="diasCasco" etiqueta={NOMBRES_AJUSTES.dias_devolucion_casco} unidad="días" />
        )}
        {cambios && (
          <>
            <Desplegable
              etiqueta={NOMBRES_AJUSTES.devolucion_electrica_rol}
              opciones={opcionesDe(ELECTRICAS)}
              valor={reglasRefaccionaria().reglaElectrica}
              deshabilitado={!puedeEditarEmpresa()}
              alCambiar={regla => fijarRegla('reglaElectrica', regla)}
            />
            <Leyenda />
          </>
        )}
      </Seccion>
    </Ajuste>
  )
})
