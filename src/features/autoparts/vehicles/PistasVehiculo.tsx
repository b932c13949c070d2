import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { marca } from '#nav/keyboard/marcas'
import { intentar } from '#ui/dialogs/intentar'
import { Ficha } from '#ui/lists/FichaFiltro'
import { Icono } from '#ui/text/Icono'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import { etiquetaVehiculo } from '../textos'
import type { BusquedaVehiculo } from './BusquedaVehiculo'
import { type DestinoVehiculo, TEXTOS_DESTINO } from './destinos'
import { iconoVehiculo } from './segmentos'

const Boton = styled(Ficha)({ flexShrink: 0 })

/** "NISSAN VERSA 2012-2019"; the engine where another one is called the same. */
function nombreCorto(vehiculo: VehiculoCatalogo, todos: readonly VehiculoCatalogo[]): string {
  const corto = (uno: VehiculoCatalogo) => etiquetaVehiculo({ ...uno, motor: '', versionSubmodelo: '' })
  const igual = todos.some(otro => otro !== vehiculo && corto(otro) === corto(vehiculo))
  return igual ? etiquetaVehiculo(vehiculo) : corto(vehiculo)
}

interface Pista {
  icono: string
  texto: string
  titulo?: string
  alTocar: () => unknown
}

interface PropsPistas {
  de: BusquedaVehiculo
  para: DestinoVehiculo
}

/** How a text was understood, and the vehicles that it may be about. */
export const PistasVehiculo = observer(({ de, para }: PropsPistas) => {
  const { intencion } = de
  if (!intencion || intencion.tipo === 'vacia') return null
  const { fijar: accion } = TEXTOS_DESTINO[para]
  const { tipo, rotulo, leido, sugeridos, altas } = intencion
  const pistas: Pista[] = [
    // A list of parts has no use for a plate, nor for a VIN by itself.
    ...(para === 'ticket' && (tipo === 'placa' || leido?.dudoso || (leido?.valido && sugeridos.length === 0))
      ? [{ icono: 'pin_outlined', texto: accion, alTocar: () => de.identificarEscrito() }]
      : []),
    ...sugeridos.map(vehiculo => ({
      icono: iconoVehiculo(vehiculo),
      texto: nombreCorto(vehiculo, sugeridos),
      titulo: `${accion}: ${etiquetaVehiculo(vehiculo)}`,
      alTocar: () => de.elegirVehiculoSugerido(vehiculo),
    })),
    ...(puedeEditarArticulos() ? altas : []).map(anio => ({
      icono: 'add',
      texto: `Alta rápida · ${leido?.marca || 'Unidad'} ${anio}`,
      alTocar: () => de.altaVehiculoPorVin(anio),
    })),
  ]
  return (
    <>
      {/* The vehicles themselves say that it was read as one. */}
      {tipo !== 'textoLibre' && !(tipo === 'vehiculoYmm' && sugeridos.length > 0) && (
        <span role="status">{leido?.falla ? `${rotulo}: ${leido.falla}` : rotulo}</span>
      )}
      {sugeridos.length > 0 && <strong>Vehículos sugeridos</strong>}
      {/* A finger finds no hint on them. Over a list they filter, as all that stands there. */}
      {sugeridos.length > 0 && para === 'ticket' && <span>{accion}:</span>}
      {pistas.map(({ icono, texto, titulo, alTocar }) => (
        <Boton
          key={texto}
          type="button"
          title={titulo}
          {...marca('boton', texto)}
          // The search keeps the cursor.
          onMouseDown={evento => evento.preventDefault()}
          onClick={() => void intentar(alTocar)}
        >
          <Icono nombre={icono} tamano={16} />
          {texto}
        </Boton>
      ))}
    </>
  )
})
