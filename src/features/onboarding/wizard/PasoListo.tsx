/*
 * Draws the closing step of the wizard: a heading, a summary in three rows and the button that
 * starts selling. It only reads from the controller and changes nothing there. The way out is
 * `terminar`, handed in by the parent and shared by the button, F2 and Enter.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { Boton } from '#ui/fields/Boton'
import { contar } from '#ui/lists/NombreRegistros'
import { Icono } from '#ui/text/Icono'
import { buscarGiro } from '../giros'
import type { ControladorAsistente } from './ControladorAsistente'
import { CuerpoPaso, PiePaso } from './piezas'

/**
 * Each row is a `div` with an icon, a `dt` and a `dd`; the line is drawn between neighbours only,
 * so the first row has none above it.
 */
const Resumen = styled('dl')(({ theme: { palette } }) => ({
  margin: 0,
  borderRadius: 12,
  border: `1px solid ${palette.marca.contorno}`,
  background: palette.background.paper,
  '& > div': { display: 'flex', alignItems: 'center', gap: 12, minHeight: 52, padding: '6px 16px' },
  '& > div + div': { borderTop: `1px solid ${palette.divider}` },
  '& .icono': { color: palette.primary.main },
  '& dt': { fontWeight: 600 },
  '& dd': { flex: 1, margin: 0, textAlign: 'end' },
}))

interface PropsPaso {
  asistente: ControladorAsistente
  terminar: () => void
}

/** What was set up; from here on one sells. */
export const PasoListo = observer(({ asistente, terminar }: PropsPaso) => {
  const { datos, giro, modulosActivos, productosImportados } = asistente
  // A name of nothing but blanks becomes empty here, and the heading then does without one.
  const nombre = datos.nombre.trim()
  const { icono, titulo } = buscarGiro(giro)
  // Nobody should think that the products of his shop are gone.
  const sinNuevos = asistente.reabrir ? 'Sin cambios' : 'Catálogo limpio'
  // `as const` keeps every row a tuple, so that icon, label and value keep their own types when
  // they are taken apart below. The labels also serve as React keys and must differ. With 0
  // products imported the last row reads «Sin cambios» when the wizard was reopened and «Catálogo
  // limpio» otherwise; from 1 on it shows the count.
  const filas = [
    [icono, 'Giro', titulo],
    ['extension_outlined', 'Módulos activos', modulosActivos],
    [
      'inventory_2_outlined',
      'Catálogo inicial',
      productosImportados < 1
        ? sinNuevos
        : contar(productosImportados, ['producto sugerido', 'productos sugeridos']),
    ],
  ] as const
  useAtajos(11, [
    { tecla: 'F2', accion: terminar, etiqueta: 'Empezar a vender' },
    { tecla: 'Enter', accion: terminar, etiqueta: 'Empezar a vender' },
  ])
  // `safe center` centres what fits but aligns to the top what overflows, so that the heading can
  // still be reached by scrolling.
  return (
    <>
      <CuerpoPaso style={{ justifyContent: 'safe center' }}>
        <header style={{ textAlign: 'center' }}>
          <Icono nombre="check_circle" tamano={76} color="#43A047" />
          <h1>{nombre ? `¡Todo listo, ${nombre}!` : '¡Tu punto de venta está listo!'}</h1>
        </header>
        <Resumen>
          {filas.map(([signo, rotulo, valor]) => (
            <div key={rotulo}>
              <Icono nombre={signo} tamano={20} />
              <dt>{rotulo}</dt>
              <dd>{valor}</dd>
            </div>
          ))}
        </Resumen>
        <p style={{ margin: 0, textAlign: 'center' }}>
          No pedimos permisos innecesarios: solo al activar un módulo o usar cámara/impresora.
        </p>
      </CuerpoPaso>
      <PiePaso>
        <Boton
          variante="relleno"
          icono="point_of_sale"
          etiqueta="Empezar a vender"
          autoFocus
          alPresionar={terminar}
        />
      </PiePaso>
    </>
  )
})
