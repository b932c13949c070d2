/*
 * Asks for a weight and answers with kilos, either typed or taken from the scale. The typed text
 * is this dialog's own state, while the reading, the tare and the mark of a load already taken
 * live in the scale service. `kilosDe` picks the source, both for the amount shown and for the
 * answer. The main button and `useSiguienteEscaneo` share `contestar`, which either closes the
 * dialog or returns the reason why it can't.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { redondear3 } from '#data/database/valores'
import { useSiguienteEscaneo } from '#ui/dialogs/entreEscaneos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import { conDedo } from '#ui/pantalla'
import { formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import { conBascula } from './ConfigBascula'
import { PanelLecturaBascula } from './PanelLecturaBascula'
import type { Pesado, PreguntaPeso } from './pesarArticulo'
import { obtenerServicioBascula, type ServicioBascula } from './ServicioBascula'

const Cuerpo = styled('div')({
  display: 'grid',
  gap: 12,
  '& .envases': { display: 'flex', flexWrap: 'wrap', gap: 8 },
  '& .importe': { fontSize: 26, fontWeight: 800, textAlign: 'center', fontVariantNumeric: 'tabular-nums' },
  '& .teclas': { display: 'grid', gridTemplateColumns: 'repeat(3, 1fr)', gap: 8 },
  '& .teclas .MuiButton-root': { minHeight: 56, fontSize: 22 },
})

/**
 * Eleven keys and "Borrar" fill four rows of three.
 */
const TECLAS = ['7', '8', '9', '4', '5', '6', '1', '2', '3', '.', '0']

/** Why what lies there can't be taken as it is. */
function motivoDe({ lectura, cargaTomada, estado }: ServicioBascula): string {
  // The order matters, as each reason supposes that those above it don't hold. Only a settled load
  // above zero, not yet taken, reaches the last one, where the tare is what leaves nothing to
  // sell.
  if (estado === 'apagada' || !lectura) return 'Escribe los kilos.'
  if (lectura.sobrecarga) return 'La báscula tiene demasiado peso.'
  if (cargaTomada) return 'Ese peso ya se anotó. Levántalo y pon lo siguiente, o escribe los kilos.'
  if (lectura.pesoKg <= 0) return 'Pon el artículo en la báscula, o escribe los kilos.'
  return lectura.estable
    ? 'El envase pesa más que lo que hay en la báscula.'
    : 'Espera a que el peso esté estable.'
}

/** What it lies in counts for nothing. After `alTocar` Enter takes the weight, and not the container off again. */
const Envases = observer(({ servicio, alTocar }: { servicio: ServicioBascula; alTocar: () => void }) => (
  <div className="envases">
    {servicio.config.taras.map(tara => {
      // The service's tare is compared by its kilos; the name plays no part.
      const puesta = servicio.tara === tara.kilos
      return (
        <Boton
          key={tara.nombre}
          variante={puesta ? 'relleno' : 'tonal'}
          etiqueta={`− ${tara.nombre}`}
          alPresionar={() => {
            if (puesta) servicio.quitarTara()
            else servicio.fijarTara(tara)
            alTocar()
          }}
        />
      )
    })}
  </div>
))

/**
 * The keys only add to the text or cut its last sign. Whether it is a number, as with a second
 * point, is judged by `kilosDe`.
 */
const Teclas = ({ texto, alEscribir }: { texto: string; alEscribir: (texto: string) => void }) => (
  <div className="teclas">
    {TECLAS.map(tecla => (
      <Boton key={tecla} variante="tonal" etiqueta={tecla} alPresionar={() => alEscribir(texto + tecla)} />
    ))}
    <Boton variante="tonal" etiqueta="Borrar" alPresionar={() => alEscribir(texto.slice(0, -1))} />
  </div>
)

/** What lies on the scale, once it has settled, with one key. What is typed comes before it. */
export const DialogoPesar = observer(
  ({
    titulo,
    aceptar = 'Agregar',
    importe,
    hasta = Number.POSITIVE_INFINITY,
    alEscanear,
    cerrar,
  }: PreguntaPeso & { cerrar: (pesado?: Pesado) => void }) => {
    // Given as a function, so React calls it for the first drawing alone and the dialog keeps the
    // same service while it is open.
    const [servicio] = useState(obtenerServicioBascula)
    const [texto, setTexto] = useState('')
    const [error, setError] = useState<string>()
    const campo = useRef<HTMLInputElement>(null)
    // The next one lies in another container.
    useEffect(() => servicio.quitarTara, [servicio])

    const { config, estado, pesoVendible, lectura } = servicio
    // biome-ignore lint/correctness/useExhaustiveDependencies: what was wrong with another weight is over
    useEffect(() => setError(undefined), [pesoVendible])
    const hayBascula = conBascula(config)
    // A manual scale always gets the keys. One that should be read gets them only while it has
    // sent no reading and the screen is used with a finger.
    const conTeclas = config.tipo === 'manual' || (hayBascula && !lectura && conDedo())
    // The ticket tells grams, and nothing finer: its amount must be theirs.
    const kilosDe = (escrito: string) => {
      const escritos = fallaDeNumero(escrito, { cantidad: true }) ? undefined : leerDinero(escrito)
      // An empty field means the scale's weight. A typed 0.1234 becomes 0.123, while unreadable
      // text gives undefined, so that it is refused and not replaced by what lies on the scale.
      return escrito.trim() ? escritos && redondear3(escritos) : pesoVendible
    }
    const kilos = kilosDe(texto)

    const escribir = (nuevo: string) => {
      setTexto(nuevo)
      setError(undefined)
    }
    // Returns the reason for a refusal, or undefined once the dialog is closed. It works from the
    // text it is given and not from the state, so each caller passes its own.
    const contestar = (dicho: string) => {
      const kilos = kilosDe(dicho)
      // Nobody sells a ton over the counter: "1,250" are 1.250 kilos with the wrong sign.
      if (/,\d{3}$/.test(dicho.trim()) && kilos !== undefined && kilos >= 1000)
        return `Son ${formatearCantidad(kilos)} kilos. Los gramos van después de un punto: 1.250`
      // Holds for the scale's weight as well as for typed kilos. Without a limit `hasta` is
      // infinite and nothing stops here.
      if (kilos !== undefined && kilos > hasta) return `Solo hay ${formatearCantidad(hasta)} kg.`
      const escrito = dicho.trim() !== ''
      // Catches undefined, zero and less. Typed text gets the plain rule, and an empty field gets
      // what is wrong at the scale.
      if (!kilos || kilos < 0) return escrito ? 'Los kilos deben ser mayores a 0.' : motivoDe(servicio)
      // Only a weight that came from the scale marks the load as taken, so that it isn't noted
      // twice. With typed kilos the load there was not used and stays unmarked.
      if (!escrito) servicio.tomarCarga()
      cerrar({ kilos, escrito })
      return undefined
    }
    const tomar = () => {
      const falta = contestar(texto)
      if (!falta) return
      setError(falta)
      // The refused text is selected, so the next key typed replaces it.
      campo.current?.select()
    }
    useSiguienteEscaneo({ titulo, campo, contestar, cerrar, alEscanear })

    return (
      <MarcoDialogo
        titulo={titulo}
        icono="scale"
        ancho={420}
        cerrar={() => cerrar()}
        principal={{ etiqueta: aceptar, alPresionar: tomar }}
      >
        <Cuerpo>
          {hayBascula && <PanelLecturaBascula servicio={servicio} />}
          {hayBascula && estado === 'conectada' && config.taras.length > 0 && (
            <Envases servicio={servicio} alTocar={() => campo.current?.focus()} />
          )}
          <CampoTexto
            etiqueta={hayBascula ? 'O escribe los kilos' : 'Kilos'}
            tipo="decimal"
            valor={texto}
            alCambiar={escribir}
            error={error}
            refCampo={campo}
            // The phone's own keys would lie over these.
            soloLectura={conTeclas && conDedo()}
          />
          {conTeclas && <Teclas texto={texto} alEscribir={escribir} />}
          {importe && (
            <output className="importe" aria-label="Importe">
              {kilos && kilos > 0 ? formatearDinero(importe(kilos)) : '—'}
            </output>
          )}
        </Cuerpo>
      </MarcoDialogo>
    )
  },
)
