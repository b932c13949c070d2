import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type RefObject, useEffect, useRef, useState } from 'react'
import { ChipVehiculoVenta } from '#features/autoparts/puertas'
import { useEstaArriba } from '#nav/routes/pagina'
import { ACOSTADO, ANCHO_PAGINA, conDedo, usePantallaAncha } from '#ui/pantalla'
import type { ControladorVenta } from '../ControladorVenta'
import { CompatiblesVenta } from '../parts/CompatiblesVenta'
import { BarraCobro, BotonCobrar, BotonCotizar } from './BarraCobro'
import { BarraPestanas } from './BarraPestanas'
import { CampoArticulo } from './CampoArticulo'
import { ListaLineas } from './ListaLineas'
import { MasDelDocumento } from './MasDelDocumento'
import { OtrasCapturas } from './OtrasCapturas'
import { PanelTotales, TotalDocumento } from './PanelTotales'
import { TarjetaCliente } from './TarjetaCliente'
import { UltimaVenta } from './UltimaVenta'
import { esDeTexto, useFocoCaja } from './useFocoCaja'
import { useManejoVenta } from './useManejoVenta'
import { useTeclasVenta } from './useTeclasVenta'

const Marco = styled('main')(({ theme: { palette } }) => ({
  flex: '1 1 0',
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column',
  gap: 10,
  padding: 10,
  // Safari counts the padding twice where something reaches over it, and would let the page slide sideways.
  overflow: 'hidden auto',
  // What is scrolled into sight stands between the search and the total.
  scrollPadding: '76px 0 84px',
  '& > *': { flexShrink: 0 },
  '& .pestanas:empty': { display: 'none' },
  '& .captura': { display: 'flex', flexDirection: 'column', gap: 10, minHeight: 0, minWidth: 0 },
  '& .buscador': {
    position: 'sticky',
    top: -10,
    // On a low screen the last of what was found would lie under the total.
    zIndex: 4,
    display: 'flex',
    alignItems: 'center',
    gap: 6,
    margin: '-10px -10px 0',
    padding: 10,
    backgroundColor: palette.background.default,
  },
  '& .lado': { display: 'flex', flexDirection: 'column', gap: 12, minWidth: 0 },
  '& .cuenta': {
    display: 'grid',
    gap: 14,
    padding: 14,
    borderRadius: 12,
    border: `1px solid ${palette.marca.contorno}`,
    backgroundColor: palette.background.paper,
  },
  '& .cobrar .MuiButton-root': { minHeight: 60, fontSize: 20, fontWeight: 800, borderRadius: 12 },
  '& .cobrar.con-nombre .MuiButton-root': { fontSize: 16, whiteSpace: 'nowrap' },
  '& .botones': { display: 'grid', gap: 8 },
  '& .barra-cobro': {
    position: 'sticky',
    bottom: -10,
    zIndex: 3,
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr) auto',
    alignItems: 'center',
    gap: 12,
    margin: 'auto -10px -10px',
    padding: '8px 12px',
    borderTop: `1px solid ${palette.divider}`,
    backgroundColor: palette.background.paper,
  },
  [ACOSTADO]: {
    '& .barra-cobro': { paddingBlock: 2 },
    '& .barra-cobro > span': { display: 'flex', alignItems: 'baseline', gap: 12 },
    '& .cobrar .MuiButton-root': { minHeight: 44 },
  },
  '& .barra-cobro > span': { containerType: 'inline-size' },
  '& .barra-cobro output': {
    display: 'block',
    fontWeight: 800,
    letterSpacing: '-0.02em',
    lineHeight: 1.1,
  },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    display: 'grid',
    padding: '10px 16px',
    gridTemplateColumns: 'minmax(0, 1fr) 380px',
    gridTemplateRows: 'auto minmax(0, 1fr)',
    overflow: 'hidden',
    '& .buscador': { position: 'static', margin: 0, padding: 0 },
    '& .pestanas': { gridColumn: '1 / -1' },
    // What takes the cursor comes into sight under the total.
    '& .lado': { overflowY: 'auto', overscrollBehavior: 'contain', scrollPaddingTop: 216 },
    // Whatever is written under it: the total stays in sight, and the way to charge it.
    '& .cierre': { position: 'sticky', top: 0, zIndex: 2 },
  },
}))

/** Draws nothing: it alone cares for each dialog that opens and closes over the till. */
const FocoCaja = observer(
  ({ caja, campo }: { caja: ControladorVenta; campo: RefObject<HTMLInputElement | null> }) => {
    useFocoCaja(campo, useEstaArriba(), caja.actual.clave)
    return null
  },
)

interface PropsVenta {
  caja: ControladorVenta
  /** Of the page around it: gets the keys of the empty search field first, and tells whether it took them. */
  alTeclearVacio?: (tecla: string) => boolean
  /** Under each line what a price typed below the list loses. */
  conPerdida?: boolean
  /** How an empty ticket is begun. */
  invitacion?: string
  /** What can be typed into the search. */
  pista?: string
}

/** The till on a wide screen and on a phone. Without a bar of its own, so that other pages can hold it too. */
export const VistaVenta = observer(({ caja, alTeclearVacio, conPerdida, invitacion, pista }: PropsVenta) => {
  const { actual, lineas, buscador, piezas, cobro } = caja
  const ancha = usePantallaAncha()
  const marco = useRef<HTMLElement>(null)
  const manejo = useManejoVenta(caja)
  const { campo, enfocar, agregarLibre, teclaDeLinea } = manejo
  /** Somebody writes beside the articles. */
  const [escribeAlLado, setEscribeAlLado] = useState(false)

  useTeclasVenta(caja, manejo, escribeAlLado)

  // After a sale the next one begins where everything is scanned, with the change in sight.
  const { ultimo } = cobro
  useEffect(() => {
    if (!ultimo) return
    marco.current?.scrollTo({ top: 0 })
    if (!conDedo()) enfocar()
    // Whoever can't see would begin at the top of the page again.
    else marco.current?.querySelector<HTMLElement>('[data-ultima-venta]')?.focus({ preventScroll: true })
  }, [ultimo, enfocar])

  const { retomadas } = buscador
  useEffect(() => {
    if (retomadas > 0 && !conDedo()) campo.current?.select()
  }, [retomadas, campo])

  return (
    <Marco
      ref={marco}
      // The search has the cursor before it is known as `campo`.
      onFocus={({ target }) => setEscribeAlLado(esDeTexto(target) && !target.closest('.buscador'))}
      onBlur={() => setEscribeAlLado(false)}
    >
      <div className="pestanas">{(ancha || caja.pestanas.length > 1) && <BarraPestanas caja={caja} />}</div>
      <div className="captura">
        <div className="buscador">
          <CampoArticulo
            precioDe={manejo.precioDe}
            agregarLibre={agregarLibre}
            buscador={buscador}
            piezas={piezas}
            refCampo={campo}
            alTeclearVacio={tecla => alTeclearVacio?.(tecla) || teclaDeLinea(tecla)}
            pista={pista}
          />
          <OtrasCapturas caja={caja} agregarLibre={agregarLibre} />
        </div>
        {piezas.activas && (
          <ChipVehiculoVenta vehiculo={actual.vehiculo} alCambiar={actual.fijarVehiculo} para="ticket" />
        )}
        {!ancha && <UltimaVenta caja={caja} />}
        <ListaLineas lineas={lineas} piezas={piezas} conPerdida={conPerdida} invitacion={invitacion} />
        <CompatiblesVenta piezas={piezas} />
        {/* Under the list it moves nothing that somebody is about to press. */}
        {ancha && <UltimaVenta caja={caja} />}
      </div>
      <div className="lado">
        <div className="cuenta">
          <TarjetaCliente caja={caja} refCampo={manejo.campoCliente} alElegir={manejo.trasCliente} />
          <PanelTotales pestana={actual} />
        </div>
        {ancha && (
          <div className="cuenta cierre">
            <TotalDocumento pestana={actual} />
            <div className="botones">
              <BotonCobrar caja={caja} />
              <BotonCotizar caja={caja} />
            </div>
          </div>
        )}
        <MasDelDocumento caja={caja} />
        {!ancha && <BotonCotizar caja={caja} />}
      </div>
      {!ancha && <BarraCobro caja={caja} />}
      <FocoCaja caja={caja} campo={campo} />
    </Marco>
  )
})
