/*
 * Builds the help page from two columns: guided tours on one side; news, web help, support and the
 * colour legend on the other. What appears depends on the moment of drawing: the tours on offer, a
 * web help address from the platform, the support contacts and a session token. Cards start tours,
 * while the option rows open the news, the support or an outside link.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { FilaOpcion } from '#features/settings/FilaOpcion'
import { marca } from '#nav/keyboard/marcas'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { abrirEnlaceExterno } from '#ui/text/abrirEnlaceExterno'
import { Icono } from '#ui/text/Icono'
import { LeyendaColoresNube } from './LeyendaColoresNube'
import { mostrarNovedades } from './news/mostrarNovedades'
import { abrirSoporte } from './support/abrirSoporte'
import { haySoporte } from './support/contactos'
import { buscarRecorrido, recorridosOfrecidos } from './tours/CatalogoRecorridos'
import { empezarRecorrido } from './tours/empezarRecorrido'
import type { Recorrido } from './tours/Recorrido'

/**
 * As many columns as fit: 560px holds two of 275px with the 10px gap. The inner `min` lets a
 * container narrower than 270px have one column of its own width instead of overflowing. Within a
 * card, sign, title and step count share the first row, and the other two children span all three
 * columns, so the order of the children matters.
 */
const Rejilla = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(min(270px, 100%), 1fr))',
  gap: 10,
  '& > button': {
    display: 'grid',
    gridTemplateColumns: '36px 1fr auto',
    alignItems: 'center',
    alignContent: 'start',
    gap: '6px 12px',
    padding: '12px 14px',
    borderRadius: 12,
    border: `1px solid ${palette.marca.contorno}`,
    background: palette.background.paper,
    textAlign: 'start',
  },
  '& > button:hover': { borderColor: palette.marca.acento },
  '& > button.Mui-focusVisible': { outline: `2px solid ${palette.marca.acento}` },
  '& .signo': {
    display: 'grid',
    placeItems: 'center',
    width: 36,
    height: 36,
    borderRadius: 10,
    color: '#fff',
  },
  '& b': { lineHeight: 1.25 },
  '& small': { fontSize: 12.5, color: palette.text.secondary, whiteSpace: 'nowrap' },
  '& p': { gridColumn: '1 / -1', margin: 0, fontSize: 13.5, lineHeight: 1.35, color: palette.text.secondary },
  '& .ver': {
    gridColumn: '1 / -1',
    display: 'flex',
    alignItems: 'center',
    gap: 4,
    fontSize: 13.5,
    fontWeight: 600,
    color: palette.primary.main,
  },
}))

/**
 * The press looks the tour up again by its id, so it starts what the catalogue holds at that
 * moment; the tour that was drawn serves only when the lookup finds none. The start isn't awaited,
 * so nothing here waits for it or handles its failure.
 */
const TarjetaRecorrido = ({ recorrido }: { recorrido: Recorrido }) => {
  // A tour without steps still draws: the count is 0 and the paragraph stays empty. The text shown
  // is that of the first step, not a summary of its own.
  const { id, titulo, icono, color, pasos } = recorrido
  return (
    <ButtonBase
      {...marca('tarjeta', titulo, icono)}
      onClick={() => void empezarRecorrido(buscarRecorrido(id) ?? recorrido)}
    >
      <span className="signo" style={{ background: color ?? '#0a6f83' }}>
        <Icono nombre={icono} tamano={20} />
      </span>
      <b>{titulo}</b>
      <small>{contar(pasos.length, ['paso', 'pasos'])}</small>
      <p>{pasos[0]?.cuerpo}</p>
      <span className="ver">
        Ver recorrido
        <Icono nombre="arrow_forward" tamano={16} />
      </span>
    </ButtonBase>
  )
}

/**
 * A falsy result from `abrirEnlaceExterno` is what brings up the notice; an exception would pass
 * on to the caller.
 */
const abrirAyudaWeb = async (url: string) => {
  if (!(await abrirEnlaceExterno(url))) await avisoError('No se pudo abrir el enlace', { titulo: 'Ayuda' })
}

/** Where one learns how things are done, and finds somebody to ask. */
export default observer(function PantallaAyuda() {
  // Asked for on each drawing and used for both the count and the cards, so the two always agree.
  const recorridos = recorridosOfrecidos()
  // Without an address the row for the web help is left out. The support row depends on
  // `haySoporte()` in the same way, and the colour legend on a session token, since it explains
  // the state of the cloud.
  const { ayudaWeb } = plataforma().nube.direcciones
  return (
    <PaginaColumnas
      titulo="Ayuda"
      icono="help_outline"
      peso1={2}
      columna1={
        <Seccion
          titulo="Recorridos paso a paso"
          subtitulo="Te guiamos sin adivinar. Puedes verlos de nuevo cuando quieras."
          icono="tour_outlined"
          accesorio={contar(recorridos.length, ['recorrido', 'recorridos'])}
        >
          <Rejilla>
            {recorridos.map(recorrido => (
              <TarjetaRecorrido key={recorrido.id} recorrido={recorrido} />
            ))}
          </Rejilla>
        </Seccion>
      }
      columna2={
        <>
          <Seccion titulo="Novedades y más" icono="campaign_outlined">
            <FilaOpcion
              titulo="Novedades"
              detalle="Qué salió nuevo y cómo usarlo"
              icono="new_releases_outlined"
              alPresionar={mostrarNovedades}
            />
            {ayudaWeb && (
              <FilaOpcion
                titulo="Centro de ayuda en la web"
                detalle="Guías y preguntas frecuentes"
                icono="menu_book_outlined"
                fin="open_in_new"
                alPresionar={() => abrirAyudaWeb(ayudaWeb)}
              />
            )}
            {haySoporte() && (
              <FilaOpcion
                titulo="Soporte Tiendora"
                detalle="Habla con nosotros, o deja que entremos a este equipo"
                icono="support_agent"
                alPresionar={abrirSoporte}
              />
            )}
          </Seccion>
          {buscar('EstadoSesion').token && (
            <Seccion
              titulo="Colores de la barra"
              subtitulo="Qué dice cada color de la barra superior sobre la nube."
              icono="palette_outlined"
            >
              <LeyendaColoresNube />
            </Seccion>
          )}
        </>
      }
    />
  )
})
