import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useRef } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { intentar } from '#ui/dialogs/intentar'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { enfocarSiguiente } from '#ui/fields/enfocarSiguiente'
import { FilaDeslizable } from '#ui/lists/FilaDeslizable'
import { porTema } from '#ui/porTema'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { CampoCantidad } from './CampoCantidad'
import type { Renglon } from './Renglon'
import type { Renglones } from './Renglones'

const Fila = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    minHeight: 43,
    padding: '2px 4px',
    borderBottom: `1px solid ${palette.divider}`,
    background: palette.background.paper,
    '& .textos': { flex: '1 1 0', minWidth: 0, lineHeight: 1.25 },
    '& .nombre': { display: 'block', fontSize: 14, fontWeight: 600, overflowWrap: 'anywhere' },
    '& .datos': { display: 'block', fontSize: 13, color: palette.text.secondary },
    '& .falla': { fontSize: 13, fontWeight: 600, color: palette.error.main },
    // Brought into view, it stands there with its name.
    '& [data-campo]': { scrollMarginTop: 44 },
    '& .falla .MuiButton-root': { minHeight: 30, margin: '0 6px', padding: '2px 10px' },
    '&.hecho .nombre': { textDecoration: 'line-through', color: palette.text.secondary, fontWeight: 500 },
    '& .cifras, & .pasos, & .acciones': { display: 'flex', alignItems: 'center' },
    '& .cifras': { gap: 8 },
    // What is wrong with a figure stands under the name: there is room for it.
    '& .cifras .nota': { display: 'none' },
    '& .pasos > .cantidad': { width: 62 },
    '& .pasos input': { textAlign: 'center', fontWeight: 700 },
    '& .precio': { width: 104 },
    '& .caducidad': { width: 150 },
    '& .importe': { minWidth: 84, textAlign: 'right', fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
    '& .fija': { padding: '0 8px', fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
    // The whole width for the name, its figures under it.
    '@media (max-width: 767.95px)': {
      display: 'grid',
      gridTemplateColumns: 'auto minmax(0, 1fr) auto',
      gap: '0 6px',
      padding: '5px 8px 5px 2px',
      '& .foto': { gridArea: '1 / 2', placeSelf: 'start' },
      // Letters alone tell no more than the names.
      '& .foto.letra': { display: 'none' },
      '& .inicio': { gridRow: '1 / span 2' },
      '& .textos': { gridArea: '1 / 2' },
      '& .foto:not(.letra) + .textos': { minHeight: 36, paddingLeft: 42 },
      '& .acciones': { gridArea: '1 / 3', alignSelf: 'start' },
      '& .cifras': {
        gridArea: '2 / 2 / auto / -1',
        justifySelf: 'end',
        flexWrap: 'wrap',
        justifyContent: 'end',
      },
    },
  })),
)

export interface PropsRenglon<R extends Renglon> {
  /** What else a line tells under its name … */
  datos?: (renglon: R, articulo?: Articulo) => readonly (string | false | undefined)[]
  /** … under that, what is to be done about it … */
  detalle?: (renglon: R) => ReactNode
  /** … what stands before it, as a box to tick … */
  inicio?: (renglon: R) => ReactNode
  /** … and what can be done with it, beside taking it away. */
  final?: (renglon: R) => ReactNode
  /** Struck through. */
  hecho?: (renglon: R) => boolean
  /** What a typed price is called: "Costo con IVA". */
  precio?: string
  /** What else is typed of it, after its price. */
  otraCifra?: (renglon: R, alTerminar: () => unknown) => ReactNode
  /** In place of quantity and price, where a line tells something else. Here, too, Enter in the last field calls `alTerminar`. */
  cifras?: (renglon: R, alTerminar: () => unknown) => ReactNode
  /** Whether what a line comes to is shown. */
  conImporte?: boolean
  /** Nothing can be changed any more. */
  soloLectura?: boolean
}

interface PropsFila<R extends Renglon> extends PropsRenglon<R> {
  de: Renglones<R>
  renglon: R
  /** Enter in its last field. */
  alTerminar: () => unknown
  alArrastrar?: (clave: string | undefined) => void
}

/** Where the cursor goes when somebody wants to save a line as it is, though something is wrong with it. */
function remedioDe<R extends Renglon>(de: Renglones<R>, renglon: R) {
  if (!de.defectoDe(renglon)) return undefined
  if (renglon.codigo === undefined) return 'cifras'
  return de.conAltas || de.seConoce(renglon) ? 'resolver' : 'quitar'
}

/** One line: what it is, how many and for how much, put right where it stands. */
export const FilaRenglon = observer(function UnaFila<R extends Renglon>(props: PropsFila<R>) {
  const { de, renglon, datos, detalle, inicio, final, hecho, soloLectura, alArrastrar } = props
  const articulo = de.articuloDe(renglon)
  const nombre = de.nombreDe(renglon)
  const falla = de.defectoDe(renglon)
  const remedio = remedioDe(de, renglon)
  const textos = [
    articulo && claveDePieza(articulo),
    ...(datos?.(renglon, articulo) ?? [articulo?.sku && `SKU ${articulo.sku}`]),
  ]
  const quitar = () => de.quitar(renglon)
  const llevaVariante = !soloLectura && de.llevaVariante(renglon)
  const sinVariante = llevaVariante && !renglon.variante
  return (
    <FilaDeslizable
      izquierda={soloLectura ? undefined : { icono: 'delete_outline', color: '#c62828', alDeslizar: quitar }}
    >
      <Fila className={hecho?.(renglon) ? 'hecho' : ''}>
        {inicio && <span className="inicio">{inicio(renglon)}</span>}
        {/* biome-ignore lint/a11y/noStaticElementInteractions: for the mouse; the order is only for the eye */}
        <span
          className={de.conFotos ? 'foto' : 'foto letra'}
          draggable={alArrastrar && true}
          title={alArrastrar && 'Arrastra para cambiar de lugar'}
          onDragStart={() => alArrastrar?.(renglon.clave)}
          onDragEnd={() => alArrastrar?.(undefined)}
        >
          <RetratoArticulo articulo={articulo} nombre={nombre} lado={34} />
        </span>
        <span className="textos">
          <span className="nombre">{nombre}</span>
          {renglon.articulo && <span className="datos">{textos.filter(Boolean).join(' · ')}</span>}
          {detalle?.(renglon)}
          {sinVariante && (
            <Boton
              variante="texto"
              icono="palette_outlined"
              etiqueta="Elegir talla o color"
              alPresionar={() => de.elegirVariante(renglon)}
            />
          )}
          {falla && (
            <span className="falla" data-campo={remedio === 'resolver' ? 'lineas' : undefined}>
              {falla[0]!.toUpperCase() + falla.slice(1)}
              {remedio === 'resolver' && (
                <Boton
                  variante="tonal"
                  etiqueta={de.seConoce(renglon) ? 'Elegir' : 'Dar de alta'}
                  alPresionar={() => de.resolver(renglon)}
                />
              )}
            </span>
          )}
        </span>
        {soloLectura ? <Fijas {...props} /> : <Cifras {...props} />}
        <span className="acciones">
          {llevaVariante && !sinVariante && (
            <BotonIcono
              icono="palette_outlined"
              etiqueta={`Otra talla o color de ${nombre}`}
              tamano={20}
              alPresionar={() => de.elegirVariante(renglon)}
            />
          )}
          {final?.(renglon)}
          {!soloLectura && (
            <span data-campo={remedio === 'quitar' ? 'lineas' : undefined}>
              <BotonIcono icono="close" etiqueta={`Quitar ${nombre}`} tamano={20} alPresionar={quitar} />
            </span>
          )}
        </span>
      </Fila>
    </FilaDeslizable>
  )
}) as <R extends Renglon>(props: PropsFila<R>) => ReactNode

/** The same where nobody can type any more. */
const Fijas = observer(function Fijas<R extends Renglon>({ de, renglon, conImporte }: PropsFila<R>) {
  const cantidad = formatearCantidad(renglon.cantidad)
  if (!conImporte) return <span className="fija">x {cantidad}</span>
  return (
    <span className="cifras">
      <span>
        {cantidad} × {formatearDinero(de.valorDe(renglon))}
      </span>
      <span className="importe">{formatearDinero(de.importeDe(renglon))}</span>
    </span>
  )
}) as <R extends Renglon>(props: PropsFila<R>) => ReactNode

/** What is typed of a line: how many, for how much. Enter leads from one to the next. */
const Cifras = observer(function Cifras<R extends Renglon>({
  de,
  renglon,
  precio,
  otraCifra,
  cifras,
  conImporte,
  alTerminar,
}: PropsFila<R>) {
  const campos = useRef<HTMLSpanElement>(null)
  const seguir = () => enfocarSiguiente(campos.current) || alTerminar()
  return (
    <span
      ref={campos}
      className="cifras"
      data-campo={remedioDe(de, renglon) === 'cifras' ? 'lineas' : undefined}
    >
      {cifras?.(renglon, alTerminar) ?? <CampoCantidad de={de} renglon={renglon} alSeguir={seguir} />}
      {precio !== undefined && renglon.precio !== undefined && (
        <span className="precio" data-campo={de.sinImporte === renglon ? 'lineas' : undefined}>
          <CampoTexto
            compacto
            tipo="dinero"
            nombre={`${precio} de ${de.nombreDe(renglon)}`}
            // What it costs where nobody types anything else.
            pista={de.valorDe(renglon) ? de.valorDe(renglon).toFixed(2) : precio}
            valor={renglon.precio}
            alCambiar={texto => void de.escribir(renglon, { precio: texto } as Partial<R>)}
            alSalir={() => void intentar(de.asentar)}
            alEnviar={seguir}
          />
        </span>
      )}
      {otraCifra?.(renglon, alTerminar)}
      {conImporte && <span className="importe">{formatearDinero(de.importeDe(renglon))}</span>}
    </span>
  )
}) as <R extends Renglon>(props: PropsFila<R>) => ReactNode
