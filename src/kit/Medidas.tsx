/*
 * Times how long a large list or table takes to open and how evenly it scrolls, and prints the
 * figures. Opening a piece stores the start time, mounts it and reads the clock again after
 * mounting and after the paint. Scrolling then works on whatever piece is open, so its button
 * stays disabled until there is one.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { articulosMuestra } from './datos'
import { Listas } from './Listas'
import { Tablas } from './Tablas'

const PIEZAS = { lista: Listas, tabla: Tablas }
const CUADROS = 240

/**
 * The promise passes its resolve function straight to requestAnimationFrame, so it resolves with
 * the timestamp of the next frame.
 */
const cuadro = () => new Promise<number>(requestAnimationFrame)

/** Scrolls through the whole list, then back and forth as a thumb does, and tells how long the frames took. */
async function desplazar(lista: Element): Promise<string> {
  const duraciones: number[] = []
  let antes = await cuadro()
  for (let n = 0; n < CUADROS; n++) {
    // Frames 0, 60, 120 and 180 jump by a fifth of the full height, which forces wholly new rows;
    // the others move 90 pixels.
    lista.scrollTop += n % 60 === 0 ? lista.scrollHeight / 5 : 90
    const ahora = await cuadro()
    duraciones.push(ahora - antes)
    antes = ahora
  }
  // Must come before en, which reads by position. The comparator is needed because sort compares
  // numbers as text without one.
  duraciones.sort((a, b) => a - b)
  // Takes the value at a share of the sorted times. Of 240, 0.5 reads index 120, 0.95 reads 228,
  // and 0.999 reads 239, the last and so the longest.
  const en = (parte: number) => duraciones[Math.floor(CUADROS * parte)]?.toFixed(1)
  const tarde = duraciones.filter(ms => ms > 25).length
  return `${CUADROS} cuadros: mediana ${en(0.5)} ms, 95 % ${en(0.95)} ms, máximo ${en(0.999)} ms, tarde ${tarde}`
}

/** How fast a list of 50,000 opens and scrolls, in this browser. */
export function Medidas() {
  // Making them up takes longer than showing them.
  articulosMuestra(50_000)
  const [pieza, setPieza] = useState<keyof typeof PIEZAS>()
  const [texto, setTexto] = useState('')
  const inicio = useRef(0)
  const lugar = useRef<HTMLDivElement>(null)

  // A layout effect runs after the DOM is built and before the browser paints, so its first
  // reading marks the mount alone. The timeout set inside the frame callback runs once that frame
  // is done, which brings the paint into the second reading.
  useLayoutEffect(() => {
    if (!pieza) return
    const montada = performance.now()
    requestAnimationFrame(() =>
      setTimeout(() => {
        const pintada = performance.now() - inicio.current
        setTexto(
          `${pieza}: abre en ${pintada.toFixed(0)} ms (monta en ${(montada - inicio.current).toFixed(0)})`,
        )
      }),
    )
  }, [pieza])

  const abrir = (cual: keyof typeof PIEZAS) => {
    // Set before the state change so that rendering counts too. It is a ref because storing it
    // must not cause a render.
    inicio.current = performance.now()
    setPieza(cual)
  }
  const medir = async () => {
    const listas = [...(lugar.current?.querySelectorAll('*') ?? [])]
    // Finds the scroller by its shape: content over 20 times its visible height, so more than
    // 12,000 pixels for a box of 600. If none fits, the text stays as it was.
    const lista = listas.find(uno => uno.scrollHeight > uno.clientHeight * 20)
    if (lista) setTexto(`${pieza}: ${await desplazar(lista)}`)
  }

  const Pieza = pieza && PIEZAS[pieza]
  return (
    <div style={{ height: '100%', display: 'flex', flexDirection: 'column', gap: 12 }}>
      <EnFila>
        <Boton etiqueta="Abrir lista" alPresionar={() => abrir('lista')} />
        <Boton etiqueta="Abrir tabla" alPresionar={() => abrir('tabla')} />
        <Boton etiqueta="Desplazar" alPresionar={medir} deshabilitado={!pieza} />
      </EnFila>
      <output style={{ minHeight: 24 }}>{texto}</output>
      <div ref={lugar} style={{ flex: 1, minHeight: 0 }}>
        {Pieza && <Pieza />}
      </div>
    </div>
  )
}
