import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { Activity, type ComponentType, type FocusEvent, type ReactNode, useLayoutEffect, useRef } from 'react'
import { moduloDelCatalogo } from '#nav/access/modulos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useAlRegresar } from '#nav/routes/pagina'
import { pestanasVentas, type VentasShellTab } from '#nav/routes/pestanasVentas'
import { buscar } from '#registry'
import { LimiteErrorModulo } from '#ui/pages/LimiteErrorModulo'
import { conDedo } from '#ui/pantalla'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { conCajaDePatio, lugarDePestana, pestanaPermitida } from './EstadoPestanasVentas'
import { PestanaInicio } from './home/PestanaInicio'

const PAGINAS: Record<VentasShellTab, ComponentType> = {
  inicio: PestanaInicio,
  venta: vistaPerezosa(async () => (await import('#features/sales/history/SeccionVentas')).SeccionVentas),
  productos: vistaPerezosa(async () => (await import('./PestanaProductos')).PestanaProductos),
  crearVenta: vistaPerezosa(async () => (await import('#features/pos/sale/PantallaVenta')).default),
}

const CAJA_PATIO = vistaPerezosa(
  async () => (await import('#features/modules/parking/yard/PantallaPatio')).default,
)

const Marco = styled('div')({ flex: '1 1 0', minHeight: 0, display: 'flex', flexDirection: 'column' })

async function vender(codigo: string) {
  buscar('EstadoPestanasVentas').irAPestanaShell('crearVenta')
  const { obtenerControladorVenta } = await import('#features/pos/puertas')
  const caja = obtenerControladorVenta()
  await caja.abierta
  await caja.buscador.escanear(codigo)
}

/** Whoever comes back to a tab goes on where the cursor was. */
function Pestana({ children }: { children: ReactNode }) {
  const foco = useRef<HTMLElement>(undefined)
  useLayoutEffect(() => {
    if (foco.current?.isConnected && !conDedo()) foco.current.focus({ preventScroll: true })
  }, [])
  const recordar = ({ target }: FocusEvent<HTMLElement>) => {
    foco.current = target
  }
  return <Marco onFocus={recordar}>{children}</Marco>
}

/**
 * The sales shell: four tabs, each built at its first visit and kept. One that isn't shown doesn't follow what
 * happens elsewhere until it is looked at again, and one that fails leaves the others to whoever sells.
 */
export default observer(function PantallaShell() {
  const estado = buscar('EstadoPestanasVentas')
  const { pestanaActual, visitadas } = estado
  const conPatio = conCajaDePatio()
  const vendeMercancia = !conPatio && pestanaPermitida('crearVenta') === 'crearVenta'
  // A customer with his article in hand: the sale begins wherever the cashier was.
  useAtajos(9, [], { alEscanear: vendeMercancia ? vender : undefined })
  useAlRegresar(pestanaActual === 'inicio' ? undefined : estado.retrocederPestana)
  return pestanasVentas
    .filter(tab => visitadas.has(tab) || tab === pestanaActual)
    .map(tab => {
      const Pagina = conPatio && tab === 'crearVenta' ? CAJA_PATIO : PAGINAS[tab]
      const { modulo = tab } = lugarDePestana(tab) ?? {}
      return (
        <Activity key={tab} mode={tab === pestanaActual ? 'visible' : 'hidden'}>
          <Pestana>
            <LimiteErrorModulo
              claveModulo={modulo}
              tituloModulo={moduloDelCatalogo(modulo)?.titulo ?? 'Inicio'}
            >
              <Pagina />
            </LimiteErrorModulo>
          </Pestana>
        </Activity>
      )
    })
})
