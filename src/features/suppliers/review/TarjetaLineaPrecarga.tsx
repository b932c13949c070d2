/*
 * Draws one line of a supplier's document as a card, with the product it was matched to, the
 * buttons to settle it, three figures to correct and the resulting account of pieces and cost.
 * `estadoLinea` decides colour and label, while `piezasEnteras` decides whether the account or an
 * error is shown. Edits, choices and removal all go to `revision`. The one state kept here is the
 * text being typed in a figure.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useMemo, useState } from 'react'
import { medidaDeClave } from '#business/article/claveDeMedida'
import { unidadDe } from '#business/article/enSuUnidad'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { nombreConClave } from '#features/autoparts/nombreConClave'
import { abrirFormularioArticulo, elegirArticulo } from '#features/catalogue/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { porTema } from '#ui/porTema'
import { formatearCosto } from '#ui/text/formatearCosto'
import { formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { buscarParecidos, porDondeBuscar } from './buscarParecidos'
import type { ControladorRevisionPrecarga } from './ControladorRevisionPrecarga'
import type { CandidatoArticulo } from './DocumentoCompra'
import {
  type CampoLinea,
  conCampo,
  estadoLinea,
  formatoCorto,
  type LineaPrecarga,
  piezas,
  piezasEnteras,
  textoPrecio,
} from './LineaPrecarga'
import { candidatosDe } from './reconocerLineas'

/**
 * The state of the line is used as the class name. Green is the default of `--tono` and the other
 * two states override it, so the left border and the status text change colour together.
 */
const Marco = styled('section')(
  porTema(({ palette, breakpoints }) => ({
    '--tono': palette.success.main,
    '&.amarillo': { '--tono': palette.warning.main },
    '&.rojo': { '--tono': palette.error.main },
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr) auto',
    gap: '6px 14px',
    padding: '8px 10px 8px 14px',
    border: `1px solid ${palette.marca.contorno}`,
    borderLeft: '5px solid var(--tono)',
    borderRadius: 12,
    backgroundColor: palette.background.paper,
    '& .leido': {
      display: 'flex',
      alignItems: 'baseline',
      gap: 8,
      fontSize: 13,
      color: palette.text.secondary,
    },
    '& .estado': {
      display: 'inline-flex',
      alignItems: 'center',
      gap: 4,
      alignSelf: 'center',
      flexShrink: 0,
      color: 'var(--tono)',
      fontWeight: 700,
    },
    '& .articulo': { display: 'flex', alignItems: 'center', gap: 10, marginTop: 4, fontWeight: 600 },
    '& .sin-articulo': { color: palette.error.main },
    '& .botones': { display: 'flex', flexWrap: 'wrap', gap: 4, marginTop: 2, marginLeft: -8 },
    '& .botones .MuiButton-root': { minHeight: 30, padding: '2px 8px', fontSize: 13, textAlign: 'left' },
    '& .cifras': {
      display: 'grid',
      gridTemplateColumns: 'repeat(3, minmax(0, 116px)) 36px',
      alignItems: 'end',
      alignContent: 'start',
      gap: '4px 8px',
    },
    '& .cuenta': { gridColumn: '1 / -1', fontSize: 13, fontVariantNumeric: 'tabular-nums' },
    '& .cuenta.mal': { display: 'grid', justifyItems: 'start', gap: 4, color: palette.error.main },
    [breakpoints.down('md')]: {
      gridTemplateColumns: 'minmax(0, 1fr)',
      '& .cifras': { gridTemplateColumns: 'repeat(3, minmax(0, 1fr)) 40px' },
    },
  })),
)

/**
 * The keys are the values `estadoLinea` gives. Red has two possible reasons, so the card words it
 * itself: decimals in the quantity if there is a product, otherwise the lack of one.
 */
const ESTADOS = {
  verde: { texto: 'Seguro', icono: 'check_circle' },
  amarillo: { texto: 'Revisar', icono: 'visibility' },
  rojo: { texto: '', icono: 'error' },
}

interface PropsCifra {
  linea: LineaPrecarga
  /**
   * The same key reads the figure from the line and tells `conCampo` and `revision.escribir` which
   * one to change.
   */
  campo: CampoLinea
  etiqueta: string
  revision: ControladorRevisionPrecarga
}

/**
 * What can't be right stays while it is typed, and the line keeps its figure, which is there again afterwards: of "0" the line would
 * still bring in its three pieces. One that comes from elsewhere is shown.
 */
function Cifra({ linea, campo, etiqueta, revision }: PropsCifra) {
  // The typed text together with the figure the line should have because of it. The text is shown
  // only while the line still has that figure: after "4.5" was typed and something else sets 6,
  // 4.5 is not 6 and the line's own figure appears.
  const [escrito, setEscrito] = useState<{ texto: string; cifra: number }>()
  const cifra = linea[campo]
  const esPrecio = campo === 'costoUnitario'
  const leida = esPrecio ? textoPrecio(cifra) : formatoCorto(cifra)
  return (
    <CampoTexto
      compacto
      tipo={esPrecio ? 'dinero' : 'decimal'}
      etiqueta={etiqueta}
      valor={escrito?.cifra === cifra ? escrito.texto : leida}
      alCambiar={texto => {
        // Works out beforehand what the line will hold, which has to agree with what
        // `revision.escribir` then does; if they differed, the text would vanish while it is
        // typed. With 3 in the line, "0" is refused and stored beside the 3, so it stays visible.
        // On leaving, 0 is not 3, the text is dropped and the 3 is back.
        setEscrito({ texto, cifra: conCampo(linea, campo, texto)[campo] })
        revision.escribir(linea, campo, texto)
      }}
      alSalir={texto => leerDinero(texto) === cifra || setEscrito(undefined)}
    />
  )
}

/** Of another maker it is another product. */
const nombreDe = ({ idArticulo, nombreArticulo }: CandidatoArticulo): string => {
  // The name comes from the catalogue when the product is there, and otherwise from the candidate
  // itself.
  const articulo = buscar('ListaArticulos').porNumero(idArticulo)
  return articulo ? nombreConClave(articulo) : nombreArticulo
}

interface PropsTarjeta {
  linea: LineaPrecarga
  revision: ControladorRevisionPrecarga
}

/** Takes it as right, or names another product for it. */
const Decisiones = observer(({ linea, revision }: PropsTarjeta) => {
  const { articulo, descripcion } = linea
  // The search is repeated only when the card gets another line object, not each time something
  // else makes it render.
  const parecidos = useMemo(() => candidatosDe(linea, buscarParecidos), [linea])
  // Starts the search from the line's description and the product chosen so far. The answer goes
  // on unchecked, so a search closed without a choice is for `asignarArticulo` to deal with.
  const buscarlo = async () =>
    revision.asignarArticulo(
      linea,
      await elegirArticulo('Buscar artículo', porDondeBuscar(descripcion, articulo?.idArticulo), {
        conServicios: true,
        subtitulo: descripcion,
      }),
    )
  // The form is filled from the line beforehand, and the new product is assigned by the same
  // method as one that was searched for.
  const crearlo = async () =>
    revision.asignarArticulo(
      linea,
      await abrirFormularioArticulo({ precarga: revision.articuloNuevo(linea) }),
    )
  // "Es correcto" is offered for yellow lines only: a green one needs no confirmation, and a red
  // one needs a product or another quantity. A choice among the similar ones sends the line along
  // with `parecidos` as its candidates, so that the products passed over remain on offer
  // afterwards.
  return (
    <div className="botones">
      {articulo && estadoLinea(linea) === 'amarillo' && (
        <Boton
          variante="tonal"
          etiqueta="Es correcto"
          icono="check"
          alPresionar={() => revision.confirmar(linea)}
        />
      )}
      {/* Also once one is chosen: it may have been the wrong one. */}
      {parecidos
        .filter(({ idArticulo }) => idArticulo !== articulo?.idArticulo)
        .map(candidato => (
          <Boton
            key={candidato.idArticulo}
            variante="texto"
            etiqueta={nombreDe(candidato)}
            icono="swap_horiz"
            alPresionar={() => revision.asignar({ ...linea, candidatos: parecidos }, candidato)}
          />
        ))}
      <Boton
        variante="texto"
        etiqueta={articulo ? 'Cambiar' : 'Buscar artículo'}
        icono="search"
        alPresionar={buscarlo}
      />
      {/* What was taken for it may be another one, and the shop have none like it yet. */}
      {puedeEditarArticulos() && (
        <Boton variante="texto" etiqueta="Crear artículo" icono="add_box_outlined" alPresionar={crearlo} />
      )}
    </div>
  )
})

/** A line of the document, and the product of ours that it stands for. */
export const TarjetaLineaPrecarga = observer(({ linea, revision }: PropsTarjeta) => {
  const { articulo, codigo, descripcion, cantidad, factorConversion, unidad, claveUnidad } = linea
  const estado = estadoLinea(linea)
  // When false, the account gives way to the explanation in red. For example, 2.5 × 1 comes to
  // 2.50, which can't be received of a product counted in whole pieces.
  const enteras = piezasEnteras(linea)
  // The cost of a single piece or measure, as the account words it, and not the price on the
  // paper, which is `costoUnitario`. The total must therefore be multiplied by the pieces and not
  // by `cantidad`.
  const costo = revision.costo(linea)
  // Undefined without a product, and also when the catalogue doesn't have its number; the measure
  // then has to come from the paper.
  const suyo = articulo && buscar('ListaArticulos').porNumero(articulo.idArticulo)
  // Half a kilo is no half piece, also before anybody has said of what.
  const medida = suyo?.unidadMedida ?? (factorConversion === 1 ? medidaDeClave(claveUnidad) : undefined)
  const una = unidadDe(1, medida)
  // With a quantity of 2, a factor of 12 and a cost of 5, the account reads 2 × 12 = 24 and a
  // total of 120. With a factor of 1 the multiplication is left out, as it would only repeat the
  // quantity. Selling by weight is offered only when the pieces don't come out whole, a product is
  // chosen and the user may edit products.
  return (
    <Marco className={estado} aria-label={descripcion}>
      <div>
        <div className="leido">
          <span className="estado">
            <Icono nombre={ESTADOS[estado].icono} tamano={16} />
            {ESTADOS[estado].texto || (articulo ? 'Cantidad con decimales' : 'Sin artículo')}
          </span>
          <i>{[codigo, descripcion].filter(Boolean).join(' · ')}</i>
        </div>
        <div className="articulo">
          <RetratoArticulo articulo={suyo} nombre={articulo?.nombreArticulo} lado={32} />
          {articulo ? (
            <span>
              {nombreDe(articulo)}
              {articulo.sku && ` (SKU ${articulo.sku})`}
            </span>
          ) : (
            <span className="sin-articulo">Elige o crea el artículo de tu catálogo</span>
          )}
        </div>
        <Decisiones linea={linea} revision={revision} />
      </div>
      <div className="cifras">
        <Cifra
          linea={linea}
          revision={revision}
          campo="cantidad"
          etiqueta={unidad ? `Cantidad (${unidad.toLowerCase()})` : 'Cantidad'}
        />
        <Cifra linea={linea} revision={revision} campo="factorConversion" etiqueta="Pzas. por unidad" />
        <Cifra linea={linea} revision={revision} campo="costoUnitario" etiqueta="Precio doc." />
        <BotonIcono
          icono="close"
          etiqueta="Quitar línea"
          tamano={20}
          alPresionar={() => revision.quitar(linea)}
        />
        <div className={enteras ? 'cuenta' : 'cuenta mal'}>
          {enteras
            ? `${factorConversion === 1 ? '' : `${formatoCorto(cantidad)} × ${formatoCorto(factorConversion)} = `}${formatearCantidad(piezas(linea))} ${unidadDe(piezas(linea), medida)} · costo por ${una === 'pza' ? 'pieza' : una} ${formatearCosto(costo)} · total ${formatearDinero(costo * piezas(linea))}`
            : `Son ${(cantidad * factorConversion).toFixed(2)}, y ${articulo?.nombreArticulo ?? 'este artículo'} se cuenta en piezas enteras: ajusta la cantidad, o di que se vende por peso o medida.`}
          {!enteras && articulo && puedeEditarArticulos() && (
            <Boton
              variante="tonal"
              icono="scale_outlined"
              etiqueta="Se vende por peso o medida"
              alPresionar={() => revision.venderPorPeso(linea)}
            />
          )}
        </div>
      </div>
    </Marco>
  )
})
