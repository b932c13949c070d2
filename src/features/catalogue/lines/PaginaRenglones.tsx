import { styled } from '@mui/material/styles'
import { reaction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect } from 'react'
import { regresar } from '#nav/routes/navegador'
import { useRuta } from '#nav/routes/pagina'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import type { Formulario } from '#ui/forms/Formulario'
import { useFormulario } from '#ui/forms/useFormulario'
import { contar } from '#ui/lists/NombreRegistros'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { EncabezadoPagina, type PropsEncabezado } from '#ui/pages/EncabezadoPagina'
import { ANCHO_MAXIMO, ANCHO_PAGINA, usePantallaAncha } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { RADIO_TARJETA } from '#ui/temas'
import { enUnRenglon } from '#ui/text/recorte'
import { CapturaRenglones, type PropsCaptura } from './CapturaRenglones'
import { empezarOtro } from './empezarOtro'
import type { Renglon } from './Renglon'
import { seguirEscaneando } from './seguirEscaneando'

const Area = styled('main')(
  porTema(({ palette }) => ({
    flex: '1 1 0',
    display: 'flex',
    minHeight: 0,
    '& > div': {
      flex: '1 1 0',
      display: 'flex',
      gap: 12,
      minWidth: 0,
      maxWidth: ANCHO_MAXIMO,
      margin: '0 auto',
      padding: 10,
    },
    [`@media (min-width: ${ANCHO_PAGINA}px)`]: { '& > div': { padding: '12px 16px' } },
    '& .documento': { display: 'flex', flexDirection: 'column', gap: 12, minWidth: 0 },
    '& .documento.aparte': { flex: '0 0 372px', minHeight: 0, overflowY: 'auto' },
    '& .documento:not(.aparte)': { paddingBottom: 10 },
    '& .lineas': { flex: '1 1 0', display: 'flex', minWidth: 0, minHeight: 0 },
    '& .lineas.tarjeta': {
      padding: 12,
      border: `1px solid ${palette.marca.contorno}`,
      borderRadius: RADIO_TARJETA,
      background: palette.background.paper,
    },
  })),
)
const Suma = styled('span')({
  display: 'grid',
  // Beside two buttons on a phone.
  maxWidth: '36vw',
  lineHeight: 1.2,
  '& small': {
    ...enUnRenglon,
    fontSize: 13,
    fontWeight: 500,
  },
})

interface PropsPagina<D extends object, G, R extends Renglon>
  extends PropsCaptura<R>,
    Pick<PropsEncabezado, 'icono' | 'acciones'> {
  /** The document; its lines are the field "lineas". */
  formulario: Formulario<D, G>
  /** What F2 does: "Guardar devolución". */
  etiqueta: string
  alGuardar: (guardado: G) => unknown
  /** What is saved is a document of its own each time: what is scanned meanwhile belongs to the next one. */
  siempreNuevo?: boolean
  /** Once it is saved one is done with it, and goes back; here where there is nothing to go back to. */
  rutaAlterna?: string
  /** … or goes on to another page. */
  alTerminar?: (guardado: G) => unknown
  /** Of whom or for whom it is, … */
  quien?: string
  /** … and what it comes to: both in sight however long it gets. */
  total?: string | false
  /** All that belongs to the document as a whole, in cards. */
  children: ReactNode
}

const conLineas = <R extends Renglon, G>(formulario: unknown) =>
  formulario as Formulario<{ lineas: readonly R[] }, G>

/** A record is done, and its page closes: left as it is, a new one would wait there to be saved once more. */
function dejarFuera(formulario: { reiniciar: () => void }, nombres: readonly string[]) {
  formulario.reiniciar()
  mostrarBannerAviso({
    titulo: 'Se guardó sin lo último',
    mensaje: `Falta agregar ${nombres.join(', ')}.`,
    tono: 'aviso',
    segundos: 6,
  })
}

/** The page of a document that grows by lines: its own fields, its lines, and what they come to, all in view. */
export const PaginaRenglones = observer(function Pagina<D extends object, G, R extends Renglon>({
  formulario,
  etiqueta,
  alGuardar,
  siempreNuevo,
  rutaAlterna,
  alTerminar,
  quien,
  total,
  icono,
  acciones,
  children,
  ...captura
}: PropsPagina<D, G, R>) {
  const { de, titulo } = captura
  const { nombre: ruta } = useRuta()
  const cerrar = (guardado?: G) => regresar(guardado, { rutaAlterna: rutaAlterna ?? '/' })
  const deLineas = conLineas<R, G>(formulario)
  const { marco, guardar, salir } = useFormulario(formulario, {
    etiqueta,
    titulo,
    cerrar: () => cerrar(),
    alGuardar: async guardado => {
      const { inicial, vacio } = deLineas
      if (siempreNuevo) empezarOtro(deLineas, de, vacio)
      await de.escanearPendientes()
      const tarde = siempreNuevo ? de.todos : de.masQue(inicial.lineas)
      await alGuardar(guardado)
      if (!alTerminar && !rutaAlterna) return
      // The next one has begun.
      if (siempreNuevo && tarde.length) return
      if (tarde.length) dejarFuera(formulario, tarde.map(de.nombreDe))
      await (alTerminar ?? cerrar)(guardado)
      if (siempreNuevo) seguirEscaneando(ruta)
    },
    sinFin: true,
  })
  useEffect(() => {
    de.mientras(() => formulario.guardando)
    // Where it wasn't saved, they are in it after all.
    return reaction(
      () => formulario.guardando,
      guardando => guardando || setTimeout(de.escanearPendientes),
    )
  }, [de, formulario])
  const { falla } = formulario
  const ancha = usePantallaAncha()
  const cuantos = de.sinCantidad
    ? contar(de.todos.length, ['artículo', 'artículos'])
    : contar(de.piezas, ['pieza', 'piezas'])
  return (
    <>
      <EncabezadoPagina titulo={titulo} icono={icono} acciones={acciones} />
      <Area>
        <div ref={marco}>
          {ancha && <div className="documento aparte">{children}</div>}
          <div className={ancha ? 'lineas tarjeta' : 'lineas'}>
            <CapturaRenglones
              {...captura}
              falla={falla?.campo === 'lineas' ? falla.mensaje : undefined}
              encabezado={!ancha && <div className="documento">{children}</div>}
            />
          </div>
        </div>
      </Area>
      <BarraGuardar
        guardar={guardar}
        salir={salir}
        // What it saves the page says already; another word tells what comes of it.
        etiqueta={ancha ? etiqueta : etiqueta.replace(/^Guardar .+/, 'Guardar')}
        total={
          <Suma>
            <small>{[quien, cuantos].filter(Boolean).join(' · ')}</small>
            {total}
          </Suma>
        }
      />
    </>
  )
}) as <D extends object, G, R extends Renglon>(props: PropsPagina<D, G, R>) => ReactNode
