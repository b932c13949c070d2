/*
 * Shows the page on which a campaign is made or edited. The outer page picks the campaign from the
 * list and hands it to the editor component, which creates one controller and shares it with the
 * fields for name, dates and offers. Changes go through that controller or its form, and each
 * product row shows at once the list price and what the customer would pay. Saving is left to the
 * form, with a notice once it is done.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { seVeCosto } from '#business/article/visibilidad'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import type { Promocion } from '#business/price/Promocion'
import { inicioDelDia } from '#data/database/tiempo'
import { PaginaRenglones, useCampoEsperado, useNombrePrimero } from '#features/catalogue/puertas'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Par } from '#ui/fields/Par'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { PaginaRegistro } from '#ui/pages/PaginaRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { fechaConHora, formatearDinero } from '#ui/text/formato'
import { EditorCampana, type RenglonCampana } from './EditorCampana'
import { ultimoInstante } from './vigencia'

const Cifras = styled('span')({
  display: 'flex',
  alignItems: 'center',
  gap: 8,
  '& .valor': { width: 96 },
})
const Nota = styled('p')(({ theme: { palette } }) => ({
  margin: 0,
  fontSize: 13,
  color: palette.text.secondary,
}))

/**
 * The literal types kept by "as const" let the chosen value go to cambiarModo as a mode and not as
 * any string.
 */
const MODOS = [
  { valor: 'porcentaje', etiqueta: '%' },
  { valor: 'precioFijo', etiqueta: 'Precio' },
] as const

interface PropsOferta {
  editor: EditorCampana
  renglon: RenglonCampana
  /**
   * Runs when Enter is pressed in the value field; the page of rows supplies it.
   */
  alTerminar: () => unknown
}

/** So much less, or so much: what is typed there. */
const Oferta = observer(({ editor, renglon, alTerminar }: PropsOferta) => {
  const { renglones } = editor
  const { campo } = useCampoEsperado(renglones, renglon.clave)
  const nombre = renglones.nombreDe(renglon)
  // A change of mode goes through the editor, which converts the value, whereas typing goes
  // straight to the rows as text. Sending the mode to the rows directly would leave 20 percent
  // standing as a price of 20.
  const fijo = renglon.modo === 'precioFijo'
  return (
    <Cifras>
      <SelectorSegmentos
        etiqueta={`Oferta de ${nombre}`}
        valor={renglon.modo}
        opciones={MODOS}
        alCambiar={modo => editor.cambiarModo(renglon, modo)}
      />
      <span className="valor">
        <CampoTexto
          compacto
          tipo={fijo ? 'dinero' : 'decimal'}
          nombre={`${fijo ? 'Precio de oferta' : 'Porcentaje'} de ${nombre}`}
          final={fijo ? undefined : <small>%</small>}
          refCampo={campo}
          deNuevo
          valor={renglon.valor}
          alCambiar={valor => renglones.cambiar(renglon, { valor })}
          alEnviar={alTerminar}
        />
      </span>
    </Cifras>
  )
})

const Vigencia = observer(({ editor: { f } }: { editor: EditorCampana }) => {
  const { desde, hasta } = f.datos
  // Builds one date field tied to the form. An emptied date is passed on as it is, without being
  // adjusted, and is refused when saving.
  const dia = (campo: 'desde' | 'hasta', etiqueta: string, ajustar: (dia: Date) => Date): ReactNode => (
    <MarcoDeCampo de={f} campo={campo}>
      {({ alCambiar, ...resto }) => (
        <CampoFecha
          {...resto}
          etiqueta={etiqueta}
          desde={new Date(2020, 0, 1)}
          hasta={new Date(2100, 0, 1)}
          alCambiar={fecha => alCambiar(fecha && ajustar(fecha))}
        />
      )}
    </MarcoDeCampo>
  )
  // The start moves to the beginning of its day and the end to the last instant of its own, so the
  // last day counts in full and a campaign of a single day still ends after it begins.
  return (
    <>
      <Par>
        {dia('desde', 'Desde', inicioDelDia)}
        {dia('hasta', 'Hasta', ultimoInstante)}
      </Par>
      <Nota>{`Del ${fechaConHora(desde)} al ${fechaConHora(hasta)}; después vuelve solo el precio del catálogo.`}</Nota>
    </>
  )
})

/**
 * The name takes the first focus only if primero says so: for a new campaign that didn't already
 * get its name from the route.
 */
const Nombre = ({ editor: { f }, primero }: { editor: EditorCampana; primero: boolean }) => (
  <Campo
    de={f}
    campo="nombre"
    etiqueta="Nombre"
    pista="Buen Fin"
    refCampo={useNombrePrimero(primero)}
    requerido
  />
)

const Editor = observer(({ campana }: { campana?: Promocion }) => {
  const { consulta } = useRuta()
  // The name from the route only matters for a new campaign; an existing one keeps its title.
  const editor = useControlador('EditorCampana', () => new EditorCampana(campana, consulta.nombre))
  const { f, renglones } = editor
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo={campana ? 'Editar campaña' : 'Nueva campaña'}
      icono="local_offer_outlined"
      etiqueta="Guardar campaña"
      vacio="Todavía no hay productos. Cada uno puede llevar % o un precio de oferta distinto."
      alGuardar={({ titulo }) => avisarHecho(`Campaña «${titulo}» guardada`)}
      rutaAlterna="/promociones"
      datos={renglon => {
        // A row without a known product shows no prices. The warning about cost needs the right to
        // see costs and a loss of at least half a cent, so a rounding remainder such as 0.001
        // doesn't raise it.
        const precios = editor.precios(renglon)
        return precios
          ? [
              `Lista ${formatearDinero(precios.lista)}`,
              `A la venta ${formatearDinero(precios.pagado)}`,
              seVeCosto() && precios.pierde >= 0.005 && 'Bajo su costo',
            ]
          : []
      }}
      cifras={(renglon, alTerminar) => <Oferta editor={editor} renglon={renglon} alTerminar={alTerminar} />}
    >
      <Seccion
        titulo="Datos y vigencia"
        icono="calendar_today"
        subtitulo="Nombre de la campaña y fechas de aplicación."
      >
        <Nombre editor={editor} primero={!campana && !consulta.nombre} />
        <Vigencia editor={editor} />
      </Seccion>
    </PaginaRenglones>
  )
})

/** What costs less, from when until when. */
export default observer(function PantallaCampana() {
  // The child function may get no campaign, which the editor takes as a new one.
  return (
    <PaginaRegistro
      titulo="Campaña"
      icono="local_offer_outlined"
      lista={obtenerCampanas()}
      rutaNuevo="/promociones/detalle"
      rutaAlterna="/promociones"
    >
      {campana => <Editor campana={campana} />}
    </PaginaRegistro>
  )
})
