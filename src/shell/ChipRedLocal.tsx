/*
 * Draws a button that tells which part this device plays in the shop's network. `rolRedLocal`
 * turns the settings, whether the server listens and the link's fault into a class, a short label
 * and a longer text, and the component feeds it from the registered services. The class picks the
 * colours; the longer text is the hint, the accessible name and what a press passes on.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ConfigRedLocal } from '#data/lan/ConfigRedLocal'
import { marca } from '#nav/keyboard/marcas'
import { buscarOpcional } from '#registry'
import { abrirOExplicar } from '#ui/pages/abrirOExplicar'
import { pista } from '#ui/pistas'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'

interface Rol {
  /**
   * Also the chip's CSS class. `apagado` serves both a server that isn't listening and a station
   * whose link reports a fault.
   */
  clase: 'servidor' | 'apagado' | 'estacion'
  etiqueta: string
  detalle: string
}

/** What this device is for the others of the shop; nothing where it works alone. */
export function rolRedLocal(
  { modo, hostServidor, puerto }: ConfigRedLocal,
  { escuchando = false, falla = '' } = {},
): Rol | undefined {
  // A host of blanks alone counts as none.
  const host = hostServidor.trim()
  if (modo === 'servidorLocal')
    return escuchando
      ? {
          clase: 'servidor',
          etiqueta: 'Servidor LAN',
          detalle: `Esta PC es el Servidor Local (escuchando · puerto ${puerto}). Toca para configurar.`,
        }
      : {
          clase: 'apagado',
          etiqueta: 'Servidor LAN · off',
          detalle: 'Servidor Local configurado pero no está escuchando. Toca para revisar.',
        }
  if (modo !== 'estacionLan') return undefined
  // A fault is told only where a host is set. Without one the missing IP comes first, whatever
  // `falla` says.
  if (host && falla)
    return {
      clase: 'apagado',
      etiqueta: 'Sin Servidor Local',
      detalle: `${falla} Lo que haces se guarda aquí y le llega después. Toca para revisar.`,
    }
  return host
    ? {
        clase: 'estacion',
        etiqueta: `Estación · ${host}`,
        detalle: `Estación LAN → ${host}:${puerto}. Toca para configurar.`,
      }
    : {
        clase: 'estacion',
        etiqueta: 'Estación LAN',
        detalle: 'Estación LAN sin IP del servidor. Toca para configurar.',
      }
}

/**
 * `.pintada &` weighs as much as `&.servidor` and its sisters, two classes each, so it wins only
 * by standing after them. Moved above, the role's colours would stay on the painted bar.
 */
const Chip = styled('button')({
  display: 'flex',
  alignItems: 'center',
  gap: 6,
  maxWidth: 180,
  minHeight: 30,
  padding: '4px 10px',
  border: '0.8px solid',
  borderRadius: 16,
  fontSize: 13,
  fontWeight: 700,
  '& > .rotulo': enUnRenglon,
  '&.servidor': { background: '#E8EAF6', borderColor: '#7986CB', color: '#1A237E' },
  '&.apagado': { background: '#FFF3E0', borderColor: '#FFA726', color: '#9A3B00' },
  '&.estacion': { background: '#E0F7FA', borderColor: '#26C6DA', color: '#006064' },
  '.pintada &': { background: '#ffffff33', borderColor: '#ffffff99', color: '#fff' },
  '&:focus-visible': { outline: '2px solid currentColor' },
  '@media (pointer: coarse)': { minHeight: 44 },
  '@media (max-width: 519.95px)': {
    minWidth: 44,
    justifyContent: 'center',
    '& > .rotulo': { display: 'none' },
  },
})

/** The role of this device in the shop's own network, and the way to its settings. */
export const ChipRedLocal = observer(() => {
  const red = buscarOpcional('ServicioRedLocal')
  // Where the server or the link isn't registered, `undefined` goes in and the defaults apply: not
  // listening, no fault.
  const rol =
    red &&
    rolRedLocal(red.config, {
      escuchando: buscarOpcional('ServidorLocalLan')?.escuchando,
      falla: buscarOpcional('EnlaceLan')?.falla,
    })
  if (!rol) return null
  // Goes by the mode and not by the class, since both modes share `apagado`.
  const icono = red.config.modo === 'estacionLan' ? 'lan' : 'dns_outlined'
  return (
    <Chip
      type="button"
      className={rol.clase}
      {...marca('botonIcono', 'Red local', icono)}
      {...pista(rol.detalle)}
      aria-label={rol.detalle}
      onClick={() => void abrirOExplicar('/configuracion-red-local', 'Red local', rol.detalle)}
    >
      <Icono nombre={icono} tamano={16} />
      <span className="rotulo">{rol.etiqueta}</span>
    </Chip>
  )
})
