import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import { observer } from 'mobx-react-lite'
import { Fragment, type ReactNode, useContext, useId, useLayoutEffect, useState } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { ContextoEntrada } from '#nav/routes/pagina'
import { Icono } from '../text/Icono'
import { EncabezadoPagina, type PropsEncabezado } from './EncabezadoPagina'
import { usePasarDeLado } from './usePasarDeLado'

interface Pestana {
  /** Stands in the page's address, so that a reload and a step back find the same tab. */
  clave: string
  etiqueta: string
  icono?: string
  /** How much there is to see in it. */
  cuenta?: number
  /** What is wrong in it: with each new fault it comes to the front. */
  falla?: object
  /** What is done with it, in place of the page's own. */
  acciones?: () => PropsEncabezado['acciones']
  contenido: () => ReactNode
}

interface PropsPestanas extends Omit<PropsEncabezado, 'pestanas'> {
  pestanas: readonly (Pestana | false)[]
  /** The one that is open until somebody chooses; without it the first. */
  inicial?: string
  /** A finger that pushes one aside comes to the next: where they are leafed through. */
  sePasan?: boolean
}

/** A page whose content is parted into tabs. */
export const Pestanas = observer(({ pestanas: todas, inicial, sePasan, ...encabezado }: PropsPestanas) => {
  const pestanas = todas.filter(una => una !== false)
  const entrada = useContext(ContextoEntrada)
  const [propia, setPropia] = useState('')
  const id = useId()
  const elegida = entrada?.consulta.pestana ?? (propia || inicial)
  const actual = pestanas.find(({ clave }) => clave === elegida) ?? pestanas[0]
  const elegir = (clave: string) => {
    setPropia(clave)
    entrada?.fijarDestino({ ...entrada.consulta, pestana: clave }, entrada.argumentos)
  }
  const { clave: conFalla, falla } = pestanas.find(una => una.falla) ?? {}
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever goes on to another tab stays there
  useLayoutEffect(() => {
    if (conFalla && conFalla !== actual?.clave) elegir(conFalla)
  }, [falla])
  const gestos = usePasarDeLado(paso => {
    const otra = actual && pestanas[pestanas.indexOf(actual) + paso]
    if (otra) elegir(otra.clave)
  })
  if (!actual) return null
  return (
    <>
      <EncabezadoPagina
        {...encabezado}
        acciones={actual.acciones ? actual.acciones() : encabezado.acciones}
        pestanas={
          <Tabs
            value={actual.clave}
            onChange={(_, clave) => elegir(clave)}
            variant="scrollable"
            scrollButtons="auto"
            allowScrollButtonsMobile
            aria-label={encabezado.titulo}
          >
            {pestanas.map(({ clave, etiqueta, icono, cuenta }) => (
              <Tab
                key={clave}
                {...marca('tarjeta', etiqueta, icono)}
                value={clave}
                id={`${id}${clave}`}
                aria-controls={`${id}panel`}
                label={cuenta === undefined ? etiqueta : `${etiqueta} (${cuenta})`}
                icon={icono ? <Icono nombre={icono} tamano={18} /> : undefined}
                iconPosition="start"
              />
            ))}
          </Tabs>
        }
      />
      <div
        {...(sePasan && gestos)}
        role="tabpanel"
        id={`${id}panel`}
        aria-labelledby={`${id}${actual.clave}`}
        style={{ flex: '1 1 0', minHeight: 0, display: 'flex', flexDirection: 'column' }}
      >
        {/* Each begins at its top, however far down one was in another. */}
        <Fragment key={actual.clave}>{actual.contenido()}</Fragment>
      </div>
    </>
  )
})
