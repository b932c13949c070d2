import { observer } from 'mobx-react-lite'
import { useCallback, useLayoutEffect } from 'react'
import { contarSeries } from '#business/goods/leerSeriesCapturadas'
import { regresar } from '#nav/routes/navegador'
import { useAlRegresar, useControlador, useDejarPendiente, useEntrada } from '#nav/routes/pagina'
import { preguntarSalida } from '#ui/dialogs/preguntarSalida'
import { AreaLista } from '#ui/lists/AreaLista'
import { Pestanas } from '#ui/pages/Pestanas'
import { BuscarSeries } from './BuscarSeries'
import { CapturaSeries } from './CapturaSeries'
import { CAPTURA, ControladorSeries } from './ControladorSeries'

async function salir(c: ControladorSeries) {
  const respuesta = await preguntarSalida('lo que capturaste')
  if (respuesta === 'guardar') await (c.paraVenta ? c.ligar() : c.registrar())
  else if (respuesta === 'salir') c.cambiar({ series: '' })
  // What couldn't be saved is still there.
  if (respuesta && !c.series.trim()) regresar(undefined, { rutaAlterna: '/' })
}

/** A box of numbers, scanned one by one, isn't lost by a step back or a look at another section. */
function useGuardarCaptura() {
  const c = useControlador('ControladorSeries', () => new ControladorSeries())
  const entrada = useEntrada()
  const aMedias = c.series.trim() !== ''
  useLayoutEffect(() => {
    const { consulta, argumentos } = entrada
    // What was to be joined to a sale isn't entered as new because somebody goes on with it after a restart.
    if (c.series.trim() && c.paraVenta && consulta.pestana === 'registrar')
      entrada.fijarDestino({ ...consulta, pestana: 'vender' }, argumentos)
  }, [c, entrada])
  const alRegresar = useCallback(() => {
    void salir(c)
    return true
  }, [c])
  useAlRegresar(aMedias ? alRegresar : undefined)
  const alDejar = useCallback(
    () => ({
      tipo: 'formulario',
      titulo: 'Números de serie',
      subtitulo: contarSeries(c.series),
      claveRecurso: CAPTURA,
    }),
    [c],
  )
  useDejarPendiente(aMedias ? alDejar : undefined)
}

/** Units that are known by their number. */
export default observer(function PantallaSeries() {
  useGuardarCaptura()
  return (
    <Pestanas
      titulo="Números de serie"
      icono="pin_outlined"
      pestanas={[
        {
          clave: 'buscar',
          etiqueta: 'Buscar',
          icono: 'search',
          contenido: () => (
            <AreaLista>
              <BuscarSeries />
            </AreaLista>
          ),
        },
        {
          clave: 'registrar',
          etiqueta: 'Registrar',
          icono: 'add',
          contenido: () => (
            <AreaLista style={{ overflowY: 'auto' }}>
              <CapturaSeries />
            </AreaLista>
          ),
        },
        {
          clave: 'vender',
          etiqueta: 'Ligar a venta',
          icono: 'point_of_sale_outlined',
          contenido: () => (
            <AreaLista style={{ overflowY: 'auto' }}>
              <CapturaSeries venta />
            </AreaLista>
          ),
        },
      ]}
    />
  )
})
