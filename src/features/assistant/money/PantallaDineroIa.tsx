import { observer } from 'mobx-react-lite'
import { type ReactNode, useCallback, useEffect } from 'react'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador, useDejarPendiente } from '#nav/routes/pagina'
import { buscarOpcional } from '#registry'
import { AreaLista } from '#ui/lists/AreaLista'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { Pestanas } from '#ui/pages/Pestanas'
import { ChatNegocio } from './ChatNegocio'
import { ControladorDineroIa, RUTA } from './ControladorDineroIa'
import { PanelAnomalias } from './PanelAnomalias'
import { PanelReorden } from './PanelReorden'

/** Each with the right that opens it, and what whoever hasn't got it reads. */
const PESTANAS: readonly {
  clave: string
  etiqueta: string
  permiso: string
  negada: string
  contenido: () => ReactNode
}[] = [
  {
    clave: 'preguntar',
    etiqueta: 'Preguntar',
    permiso: 'acc.reportes.nl',
    negada: 'El chat del negocio es solo para administrador.',
    contenido: () => <ChatNegocio />,
  },
  {
    clave: 'reorden',
    etiqueta: 'Reorden',
    permiso: 'acc.reportes.proyecciones',
    negada: 'Sin permiso para proyecciones.',
    contenido: () => <PanelReorden />,
  },
  {
    clave: 'anomalias',
    etiqueta: 'Anomalías',
    permiso: 'acc.reportes.anomalias',
    negada: 'Sin permiso para anomalías.',
    contenido: () => <PanelAnomalias />,
  },
]

/** A half-typed question waits like a half-filled form, whatever tab is open, until it is asked or given up. */
function useGuardarPregunta() {
  const chat = useControlador('ControladorDineroIa', () => new ControladorDineroIa())
  const alDejar = useCallback(
    () => ({ tipo: 'formulario', subtitulo: chat.pregunta.trim(), claveRecurso: RUTA }),
    [chat],
  )
  const aMedias = chat.pregunta.trim() !== ''
  useDejarPendiente(aMedias ? alDejar : undefined)
  useEffect(() => {
    if (!aMedias) buscarOpcional('ServicioPendientes')?.terminarFormulario(RUTA)
  }, [aMedias])
}

/** Questions to the business, what it should order, and what looks wrong in its books. */
export default observer(function PantallaDineroIa() {
  useGuardarPregunta()
  return (
    <Pestanas
      titulo="Dinero e IA"
      icono="insights_outlined"
      pestanas={PESTANAS.map(({ clave, etiqueta, permiso, negada, contenido }) => ({
        clave,
        etiqueta,
        contenido: () =>
          tienePermiso(permiso) ? (
            contenido()
          ) : (
            <AreaLista>
              <TarjetaEstadoVacio icono="lock_outlined" titulo={etiqueta} mensaje={negada} />
            </AreaLista>
          ),
      }))}
    />
  )
})
