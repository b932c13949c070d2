/*
 * Shows the news in a dialog, either on request or after an update. Both ways take their batches
 * from `novedadesEntre` with the installed build as the upper bound; they differ in the lower one
 * and in what happens when nothing is found: a short notice on request, silence after an update.
 * Only the second way records that this build's news was seen.
 */
import { styled } from '@mui/material/styles'
import { guardarNovedadesVistas, versionDeNovedadesVistas } from '#data/settings/novedadesVistas'
import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { buscarRecorrido } from '../tours/CatalogoRecorridos'
import { empezarRecorrido } from '../tours/empezarRecorrido'
import { type LoteNovedades, novedadesEntre } from './CatalogoNovedades'

const Lote = styled('section')(({ theme: { palette } }) => ({
  '& + &': { marginTop: 18 },
  '& h3': { margin: '0 0 8px', fontSize: 15 },
  '& article': { padding: '12px 14px', borderRadius: 12, border: `1px solid ${palette.marca.contorno}` },
  '& article + article': { marginTop: 8 },
  '& h4': { margin: 0, fontSize: 15 },
  '& p': { margin: '4px 0 0', fontSize: 14, lineHeight: 1.4 },
  '& .como': { marginTop: 10, fontWeight: 600, fontSize: 13, color: palette.text.secondary },
}))

function HojaNovedades({ lotes, cerrar }: { lotes: readonly LoteNovedades[]; cerrar: () => void }) {
  // Closes the sheet before the tour starts, so the tour doesn't begin with the dialog still asked
  // to stay open. An id that the catalogue doesn't know just closes the sheet.
  const ver = (id: string) => {
    const recorrido = buscarRecorrido(id)
    cerrar()
    if (recorrido) void empezarRecorrido(recorrido)
  }
  return (
    <MarcoDialogo
      titulo="Novedades"
      subtitulo="Qué cambió y cómo usarlo"
      icono="campaign_outlined"
      ancho={560}
      cerrar={cerrar}
      sinSalida
      principal={{ etiqueta: 'Entendido', alPresionar: cerrar }}
    >
      {lotes.map(({ titulo, novedades }) => (
        <Lote key={titulo}>
          <h3>{titulo}</h3>
          {novedades.map(({ id, titulo: de, resumen, uso, recorrido }) => (
            <article key={id}>
              <h4>{de}</h4>
              <p>{resumen}</p>
              <p className="como">Cómo usarlo</p>
              <p>{uso}</p>
              {recorrido && (
                <Boton
                  variante="texto"
                  icono="tour_outlined"
                  etiqueta="Ver recorrido"
                  alPresionar={() => ver(recorrido)}
                />
              )}
            </article>
          ))}
        </Lote>
      ))}
    </MarcoDialogo>
  )
}

const abrir = (lotes: readonly LoteNovedades[]) =>
  abrirDialogo(cerrar => <HojaNovedades lotes={lotes} cerrar={cerrar} />, 'novedades')

const instalada = () => plataforma().sistema.version.compilacion

/** All of them, whenever somebody asks. */
export async function mostrarNovedades(): Promise<void> {
  // Counting from 0 takes in every batch with a positive build up to the installed one.
  const lotes = novedadesEntre(0, instalada())
  if (lotes.length) await abrir(lotes)
  else mostrarAviso('Novedades', 'Aún no hay novedades publicadas.', { segundos: 4 })
}

/** What this build brought to a device that worked with an older one: once. */
export async function novedadesSinVer(): Promise<void> {
  const actual = instalada()
  // With build 2 installed and nothing recorded, the range is 1 to 2 and both batches show. With 2
  // recorded, the range is empty and nothing opens.
  const vista = versionDeNovedadesVistas()
  // Whoever began with this build has it written down. The others worked with one that wrote nothing.
  const lotes = novedadesEntre(vista ?? actual - 1, actual)
  // Awaited before the build is recorded: if opening fails, nothing is written and the news is
  // offered again next time.
  if (lotes.length) await abrir(lotes)
  // Recorded even when there was nothing to show; the comparison spares a write when the build is
  // already noted.
  if (vista !== actual) await guardarNovedadesVistas()
}
