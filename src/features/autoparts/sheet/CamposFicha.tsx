/*
 * Draws the fields of a part's sheet in two groups over one form that the caller owns, so that
 * they can stand together or the usual ones alone. Each field reads from that form and writes to
 * it, and the observers draw again as it changes. Which blocks appear depends on the modules in
 * use and, for what only concerns cars, on `vendeParaAutos`. The warranty type is the one field
 * that changes groups: it stands with the part number under `compatibilidad`, and with the
 * purchase data otherwise.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { Par } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { type Formulario, parteDe } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import type { DatosFicha } from '../DatosFicha'
import { duenoDeParte, parteRepetida } from '../revisarFicha'
import { vendeParaAutos } from '../vendeParaAutos'
import { CALIDADES, GARANTIAS, MEDIDAS, POSICIONES } from '../vocabulario'
import { CamposUbicacion } from './CamposUbicacion'
import { CodigosFicha } from './CodigosFicha'
import { VehiculosFicha } from './VehiculosFicha'

interface PropsFicha {
  /**
   * The live form, not a copy: what is typed is in `de.datos` at once, and conditions such as the
   * one on `requiereCasco` show or hide fields from there.
   */
  de: Formulario<DatosFicha>
}

/**
 * Used through `Parte` where a block has a heading, and directly for the old part's deposit, where
 * the label of the switch already says what the block is about.
 */
const Bloque = styled('section')({
  display: 'grid',
  gap: 12,
  '& h3': { margin: 0, fontSize: 14, fontWeight: 700 },
})

function Parte({ titulo, children }: { titulo: string; children: ReactNode }) {
  return (
    <Bloque>
      <h3>{titulo}</h3>
      {children}
    </Bloque>
  )
}

/** A word that isn't among the usual ones, as another program may have written it, stays to be chosen. */
const conActual = (opciones: readonly { valor: string; etiqueta: string }[], actual: string) =>
  opciones.some(({ valor }) => valor === actual)
    ? opciones
    : [...opciones, { valor: actual, etiqueta: actual }]

interface PropsElegir {
  de: Formulario<DatosFicha>
  /**
   * The fields whose value comes from a fixed vocabulary. The form holds the `valor` of an option;
   * its `etiqueta` is only for show.
   */
  campo: 'posicionPieza' | 'origenCalidad' | 'tipoGarantia'
  etiqueta: string
  opciones: readonly { valor: string; etiqueta: string }[]
}

/**
 * The options are completed from the value that the form holds right now. With a stored `X` that
 * isn't in the list, the menu gets one more entry, `X`, labelled with itself; once another is
 * chosen, that entry is gone.
 */
const Elegir = ({ de, campo, etiqueta, opciones }: PropsElegir) => (
  <MarcoDeCampo de={de} campo={campo}>
    {propio => <Desplegable {...propio} etiqueta={etiqueta} opciones={conActual(opciones, propio.valor)} />}
  </MarcoDeCampo>
)

/**
 * Shared by the fields for codes, makers and packages. `as const` keeps `'todas'` a literal; in a
 * plain object it would widen to any string before it is spread into a field.
 */
const texto = { mayusculas: 'todas', sinCorreccion: true, maximo: 60 } as const

/**
 * Apart from `Identificacion` because `FichaAdemas` needs it as well, under the opposite
 * condition. Whoever changes one of the two conditions has to change the other, or the field shows
 * twice or not at all.
 */
const TipoGarantia = ({ de }: PropsFicha) => (
  <Elegir de={de} campo="tipoGarantia" etiqueta="Política de garantía / cambio" opciones={GARANTIAS} />
)

/**
 * With `articulo`, the search for a repeated part number skips the article itself; without it, any
 * article with that number and maker counts as another.
 */
type PropsUsual = PropsFicha & { articulo?: Articulo }

/**
 * A shop that doesn't sell for cars still identifies its parts by number, maker, measure and
 * quality; the OEM number, the position and the universal switch are left out, and so are the
 * hints that speak of car parts.
 */
const Identificacion = observer(({ de, articulo }: PropsUsual) => {
  const autos = vendeParaAutos()
  // Tells of a repeated part while its number or maker is being typed, before anybody tries to
  // save. Once the form has a fault on `numeroParte`, the hint is withheld, as the fault has its
  // own message for that field.
  const dueno = de.falla?.campo === 'numeroParte' ? undefined : duenoDeParte(de.datos, articulo)
  return (
    <Parte titulo="Identificación">
      <Par>
        <Campo
          de={de}
          campo="numeroParte"
          etiqueta="Número de parte"
          pista="Ej. GP-1593"
          ayuda={dueno && parteRepetida(dueno)}
          {...texto}
        />
        {autos && (
          <Campo de={de} campo="oemPrincipal" etiqueta="OEM principal" pista="Ej. 04465-02220" {...texto} />
        )}
        <Campo
          de={de}
          campo="marcaPieza"
          etiqueta="Marca pieza"
          pista={autos ? 'Ej. BREMBO, LUK, GATES' : undefined}
          {...texto}
        />
        <Campo
          de={de}
          campo="medidaPieza"
          etiqueta={autos ? 'Medida / Sobremedida' : 'Medida'}
          pista={autos ? 'STD, .010, 12V' : undefined}
          {...texto}
        />
        <Elegir de={de} campo="origenCalidad" etiqueta="Gama / Calidad" opciones={CALIDADES} />
        {autos && <Elegir de={de} campo="posicionPieza" etiqueta="Posición" opciones={POSICIONES} />}
      </Par>
      <TipoGarantia de={de} />
      {autos && (
        <MarcoDeCampo de={de} campo="esUniversal">
          {campo => <Interruptor {...campo} etiqueta="Pieza universal (aceite, foco, químico)" />}
        </MarcoDeCampo>
      )}
    </Parte>
  )
})

/** What most parts need; each block only where the shop keeps it. */
export const FichaUsual = observer(({ de, articulo }: PropsUsual) => (
  <>
    {moduloEnUso('compatibilidad') && <Identificacion de={de} articulo={articulo} />}
    {moduloEnUso('ubicacion_gavetas') && (
      <Parte titulo="Ubicación estructurada (Pasillo - Anaquel - Nivel - Gaveta)">
        <CamposUbicacion de={parteDe(de)} />
      </Parte>
    )}
    {moduloEnUso('niveles_precio_cliente') && (
      <Parte titulo="Precios especiales por nivel, con IVA">
        <Par>
          <Campo de={de} campo="precioMecanico" etiqueta="Precio mecánico (opc.)" tipo="dinero" />
          <Campo de={de} campo="precioTaller" etiqueta="Precio taller (opc.)" tipo="dinero" />
        </Par>
      </Parte>
    )}
    {moduloEnUso('cascos_cambio') && (
      <Bloque>
        <MarcoDeCampo de={de} campo="requiereCasco">
          {campo => (
            <Interruptor
              {...campo}
              etiqueta="Requiere casco a cambio (depósito)"
              detalle="El cliente deja un depósito hasta traer la pieza usada"
            />
          )}
        </MarcoDeCampo>
        {de.datos.requiereCasco && (
          <Campo de={de} campo="importeCasco" etiqueta="Importe depósito casco" tipo="dinero" />
        )}
      </Bloque>
    )}
  </>
))

/** What only some parts need: the vehicles that they fit, other makers' codes, measures, packages. */
export const FichaAdemas = observer(({ de }: PropsFicha) => (
  <>
    {moduloEnUso('compatibilidad') && (
      <>
        {vendeParaAutos() && <VehiculosFicha de={de} />}
        <CodigosFicha de={de} />
        {vendeParaAutos() && (
          <Parte titulo="Medidas críticas (para cotejar contra muestra física)">
            <Medidas de={de} />
          </Parte>
        )}
      </>
    )}
    <Parte titulo="Compra y garantía">
      {/* Else it stands beside the part number. */}
      {!moduloEnUso('compatibilidad') && <TipoGarantia de={de} />}
      <Par>
        {moduloEnUso('ubicacion_gavetas') && (
          <>
            <Campo de={de} campo="unidadCompra" etiqueta="Empaque compra" pista="ROLLO, TAMBO" {...texto} />
            <Campo de={de} campo="factorConversion" etiqueta="Unidades venta por empaque" tipo="decimal" />
          </>
        )}
        {moduloEnUso('niveles_precio_cliente') && (
          <Campo
            de={de}
            campo="precioFlotilla"
            etiqueta="Precio flotilla/mayoreo, con IVA"
            tipo="dinero"
            pista="Opcional"
          />
        )}
        <Campo
          de={de}
          campo="diasGarantia"
          etiqueta="Días de garantía"
          tipo="entero"
          pista="Ej. 30"
          maximo={4}
        />
      </Par>
    </Parte>
  </>
))

/**
 * A `const` below the component that uses it: that works because `FichaAdemas` looks it up when it
 * is drawn, after the whole module has run.
 */
const Medidas = observer(({ de }: { de: Formulario<DatosFicha> }) => {
  // All measures are a single field of the form, a map from key to text, so `Campo` can't be tied
  // to one of them and the right to edit has to be passed by hand. Each change writes a new map
  // with one key replaced: `{ a: '1' }` becomes `{ a: '1', b: '2' }` when `b` is filled in. A key
  // that isn't there yet shows as empty, and one that is emptied stays in the map with an empty
  // text.
  const { medidas } = de.datos
  return (
    <Par>
      {MEDIDAS.map(({ valor: clave, etiqueta }) => (
        <CampoTexto
          key={clave}
          etiqueta={etiqueta}
          valor={medidas[clave] ?? ''}
          alCambiar={valor => de.cambiar('medidas', { ...medidas, [clave]: valor })}
          maximo={30}
          sinCorreccion
          soloLectura={!de.puedeEditar}
        />
      ))}
    </Par>
  )
})
