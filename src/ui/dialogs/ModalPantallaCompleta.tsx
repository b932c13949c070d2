import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useAlRegresar } from '#nav/routes/pagina'
import { BotonIcono } from '../fields/BotonIcono'
import { useOcupado } from '../fields/useOcupado'
import { EncabezadoPagina, type PropsEncabezado } from '../pages/EncabezadoPagina'
import { DialogoCompleto } from './DialogoCompleto'
import { desplazarConTeclas } from './desplazarConTeclas'
import { QUEDARSE } from './quedarse'

interface PropsModal extends Pick<PropsEncabezado, 'titulo' | 'icono' | 'acciones'> {
  cerrar: (resultado?: unknown) => void
  /** Asked when the user leaves; what it answers is the result, and `QUEDARSE` keeps the page. */
  alCerrar?: () => unknown
  /** What the way out is called. */
  salida?: string
  /** Buttons at the lower edge; the body above them then scrolls and has margins. */
  barra?: ReactNode
  /** Of body and buttons where there is more room than they need. */
  ancho?: number
  /** Only as large as it must be: what it is about stays in sight. */
  ventana?: boolean
  children?: ReactNode
}

const Marco = styled(DialogoCompleto)(({ theme: { palette, breakpoints } }) => ({
  '& .MuiDialog-paper': {
    paddingInline: 'env(safe-area-inset-left, 0px) env(safe-area-inset-right, 0px)',
  },
  '& .cuerpo': { flex: '1 1 0', minHeight: 0, display: 'flex', flexDirection: 'column' },
  '& .con-barra': { display: 'block', overflowY: 'auto' },
  '& .con-barra > div': { margin: '0 auto', padding: '12px 16px 16px' },
  '& footer': { borderTop: `1px solid ${palette.divider}`, background: palette.background.paper },
  '& footer > div': {
    display: 'flex',
    flexWrap: 'wrap',
    justifyContent: 'end',
    gap: 8,
    margin: '0 auto',
    padding: '8px 12px max(12px, env(safe-area-inset-bottom))',
  },
  '&.ventana, &.ventana > .MuiBackdrop-root': { bottom: 0 },
  // As any other dialog: from the lower edge of a phone, in the middle of a larger screen.
  '&.ventana .MuiDialog-container': { alignItems: 'end' },
  '&.ventana .MuiDialog-paper': {
    height: 'auto',
    maxHeight: '88%',
    paddingInline: 0,
    borderRadius: '20px 20px 0 0',
    background: palette.marca.dialogo,
  },
  '&.ventana .MuiCard-root': { margin: 0, border: 0, background: 'none' },
  '&.ventana .con-barra': { flex: '0 1 auto' },
  '&.ventana footer': { borderTop: 0, background: 'none' },
  // Where the thumb isn't at the lower edge, the buttons follow what they belong to.
  [breakpoints.up('sm')]: {
    '& .con-barra': { flex: '0 1 auto' },
    '& footer': { borderTop: 0, background: 'none' },
    '&.ventana .MuiDialog-container': { alignItems: 'center' },
    '&.ventana .MuiDialog-paper': {
      width: 'calc(100% - 48px)',
      maxWidth: 'var(--ancho)',
      maxHeight: 'calc(100% - 48px)',
      border: `1px solid ${palette.marca.contorno}`,
      borderRadius: 20,
    },
  },
}))

/** A page over everything else, with a way out at its upper left. */
export function ModalPantallaCompleta({
  cerrar,
  alCerrar,
  salida = 'Cerrar',
  barra,
  ancho = 960,
  ventana,
  children,
  titulo,
  ...encabezado
}: PropsModal) {
  const [, salir] = useOcupado(async () => {
    const resultado = await alCerrar?.()
    if (resultado !== QUEDARSE) cerrar(resultado)
  })
  useAtajos(20, [{ tecla: 'Escape', accion: salir, etiqueta: salida, alEscribir: true }], { titulo })
  useAlRegresar(() => {
    void salir()
    return true
  })
  return (
    <Marco
      open
      fullScreen
      className={ventana ? 'ventana' : undefined}
      style={{ ['--ancho' as string]: `${ancho}px` }}
      onKeyDown={desplazarConTeclas}
      slotProps={{ paper: { 'aria-label': titulo } }}
    >
      <EncabezadoPagina
        {...encabezado}
        titulo={titulo}
        inicio={<BotonIcono icono="close_rounded" etiqueta={salida} alPresionar={salir} />}
      />
      {barra ? (
        <>
          <div className="cuerpo con-barra">
            <div style={{ maxWidth: ancho }}>{children}</div>
          </div>
          <footer>
            <div style={{ maxWidth: ancho }}>{barra}</div>
          </footer>
        </>
      ) : (
        <div className="cuerpo">{children}</div>
      )}
    </Marco>
  )
}
