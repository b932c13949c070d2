/*
 * Draws the open sessions of the account as a searchable list with a filter for those online.
 * `ControladorDispositivos` owns the data and the actions, and a `ListaFiltrada` on top of it does
 * the searching and filtering. Closing a session goes back to that controller, whose changed list
 * then redraws the page. Without an account the actions disappear and the empty state points the
 * way to one.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { SesionPresente } from '#data/session/SesionPresente'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { leerFila } from '#ui/lists/leerFila'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { caminoACuenta } from '#ui/pages/caminoACuenta'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/text/Icono'
import { Loseta } from '#ui/text/InsigniaIcono'
import { ControladorDispositivos } from './ControladorDispositivos'
import { etiquetaOrigen, iconoOrigen, textoActividad, textoEquipo, textoInicio } from './textosSesion'

/**
 * Leaves out whichever part is empty, so no separator is left hanging: a nameless session shows
 * its origin alone.
 */
const tituloDe = (sesion: SesionPresente) =>
  [sesion.nombre, etiquetaOrigen(sesion)].filter(Boolean).join(' · ')

/**
 * Shared by the row and by the view that opens from it, so both tell the same. Without an address
 * the last entry is empty and not a text.
 */
const datosDe = (sesion: SesionPresente) => [
  textoEquipo(sesion),
  textoInicio(sesion),
  sesion.ip && `IP ${sesion.ip}`,
]

/** What kind of device it is; grey while nobody uses it. */
const Equipo = styled(Loseta)(
  porTema(({ palette }) => ({
    color: palette.text.secondary,
    '&.en-linea': { color: palette.success.main },
  })),
)

/** Where the account is in use now, and the way to end that. */
export default observer(function PantallaDispositivos() {
  // Made before the list below, which reads from it.
  const dispositivos = useControlador('ControladorDispositivos', () => new ControladorDispositivos())
  // Decides about the hint, the actions and the text of the empty list, so that all three agree.
  const conCuenta = Boolean(buscar('EstadoSesion').token)
  const lista = useControlador(
    'SesionesFiltradas',
    () =>
      new ListaFiltrada<SesionPresente>({
        // The whole controller is the source, not just its sessions: its loading state, its
        // failure and `reintentar` come along with them.
        fuente: () => dispositivos,
        // The same value by which the controller closes a session and takes it out of the list.
        clave: ({ familia }) => familia,
        // What the search looks through. The role is found too, though the title doesn't show it.
        texto: sesion => [sesion.nombre, sesion.dispositivo, sesion.rol, etiquetaOrigen(sesion)],
        filtros: [{ clave: 'enLinea', etiqueta: 'En línea', pasa: ({ enLinea }) => enLinea }],
      }),
  )
  return (
    <PaginaLista
      lista={lista}
      titulo="Dispositivos y sesiones"
      icono="devices_other_outlined"
      registros={['sesión', 'sesiones']}
      pista="Buscar persona o equipo"
      bajoBuscador={
        conCuenta && (
          <small>Sesiones abiertas en cajas, celulares o web. En línea = uso reciente (~5 min).</small>
        )
      }
      nombre={({ nombre }) => nombre}
      pie={sesiones => {
        // Counted over the sessions handed to the footer: with 5 of them and 2 online it reads "2
        // online · 3 inactivas". Here "inactivas" is simply the rest, however recently they were
        // used, so the clean-up needn't close as many.
        const enLinea = sesiones.filter(sesion => sesion.enLinea).length
        return `${enLinea} online · ${sesiones.length - enLinea} inactivas`
      }}
      alAbrir={sesion => leerFila(tituloDe(sesion), datosDe(sesion))}
      dibujar={sesion => (
        <FilaLista
          inicio={
            <Equipo className={sesion.enLinea ? 'insignia en-linea' : 'insignia'}>
              <Icono nombre={iconoOrigen(sesion)} tamano={18} />
            </Equipo>
          }
          titulo={tituloDe(sesion)}
          datos={datosDe(sesion)}
          tono={sesion.enLinea ? 'exito' : 'normal'}
          estado={sesion.propia ? 'Este equipo' : textoActividad(sesion)}
          botonesFijos
          botones={
            sesion.propia
              ? []
              : [
                  {
                    icono: 'logout',
                    etiqueta: `Cerrar sesión de ${sesion.nombre}`,
                    // Offered only for other sessions; the one marked as this device has no such
                    // button. The controller asks before it closes anything.
                    alPresionar: () => dispositivos.cerrarSesion(sesion),
                  },
                ]
          }
        />
      )}
      acciones={
        conCuenta
          ? [
              {
                icono: 'cleaning_services_outlined',
                etiqueta: 'Limpiar inactivas',
                alPresionar: dispositivos.cerrarInactivas,
              },
              { icono: 'refresh', etiqueta: 'Actualizar', alPresionar: dispositivos.cargar },
            ]
          : []
      }
      vacio={
        conCuenta
          ? { icono: 'devices_other_outlined', mensaje: 'No hay sesiones abiertas.' }
          : {
              icono: 'devices_other_outlined',
              mensaje: 'Con una cuenta en la nube ves aquí en qué equipos está abierta.',
              ...caminoACuenta(),
            }
      }
    />
  )
})
