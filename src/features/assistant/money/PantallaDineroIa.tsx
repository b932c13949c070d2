import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { tieneAlguno } from '#nav/access/permisos'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { Pestanas } from '#ui/pages/Pestanas'
import { ChatNegocio } from './ChatNegocio'
import { PanelAnomalias } from './PanelAnomalias'
import { PanelReorden } from './PanelReorden'

/** Each with the keys that open it, any of them, and what whoever has none reads. */
const PESTANAS: readonly {
  clave: string
  etiqueta: string
  claves: readonly string[]
  negada: string
  contenido: () => ReactNode
}[] = [
  {
    clave: 'preguntar',
    etiqueta: 'Preguntar',
    claves: ['acc.reportes.nl'],
    negada: 'El chat del negocio es solo para administrador.',
    contenido: () => <ChatNegocio />,
  },
  {
    clave: 'reorden',
    etiqueta: 'Reorden',
    claves: ['acc.reportes.proyecciones', 'pag.reportes.menu'],
    negada: 'Sin permiso para proyecciones.',
    contenido: () => <PanelReorden />,
  },
  {
    clave: 'anomalias',
    etiqueta: 'Anomalías',
    claves: ['acc.reportes.anomalias', 'pag.reportes.menu'],
    negada: 'Sin permiso para anomalías.',
    contenido: () => <PanelAnomalias />,
  },
]

/** Questions to the business, what it should order, and what looks wrong in its books. */
export default observer(function PantallaDineroIa() {
  return (
    <Pestanas
      titulo="Dinero e IA"
      icono="insights_outlined"
      pestanas={PESTANAS.map(({ clave, etiqueta, claves, negada, contenido }) => ({
        clave,
        etiqueta,
        contenido: () =>
          tieneAlguno(claves) ? (
            contenido()
          ) : (
            <TarjetaEstadoVacio icono="lock_outlined" titulo={etiqueta} mensaje={negada} />
          ),
      }))}
    />
  )
})
