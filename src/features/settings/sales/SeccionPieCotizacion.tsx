/*
 * Draws the form for the quote footer over one ControladorPieCotizacion, which holds all that is
 * typed. The parts get the controller itself, not its values, so each observes just what it reads.
 * While something is unsaved, the section also takes over going back and leaves a reminder; both
 * end as soon as tocado is false again.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useCallback } from 'react'
import { regresar } from '#nav/routes/navegador'
import { useAlRegresar, useControlador, useDejarPendiente } from '#nav/routes/pagina'
import { intentar } from '#ui/dialogs/intentar'
import { preguntarSalida } from '#ui/dialogs/preguntarSalida'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Par } from '#ui/fields/Par'
import { Seccion } from '#ui/pages/Seccion'
import { NOMBRES_AJUSTES } from '../nombresAjustes'
import { ControladorPieCotizacion } from './ControladorPieCotizacion'

/**
 * Serves the blue lines and the signature alike; only the latter has an image.
 */
const Lineas = styled('div')({
  display: 'grid',
  gap: 6,
  '& img': { height: 44, maxWidth: 160, padding: 4, borderRadius: 8, backgroundColor: '#fff' },
  '& .cabeza': { display: 'flex', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
})

/**
 * Two buttons stand side by side from 448 px on (220 + 8 + 220), and below that one under the
 * other. The inner min keeps a column from being wider than a container under 220 px.
 */
const Botones = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fit, minmax(min(220px, 100%), 1fr))',
  gap: 8,
})

interface PropsParte {
  pie: ControladorPieCotizacion
}

/**
 * Lines are known by their place alone: when the second of three goes, the third moves up and
 * takes over its field. An empty line stays visible here and is dropped only on saving.
 */
const LineasAzules = observer(({ pie }: PropsParte) => (
  <Lineas>
    <div className="cabeza">
      <strong>{NOMBRES_AJUSTES.pieLineasAzules}</strong>
      <Boton
        variante="texto"
        icono="add_circle_outline"
        etiqueta="Agregar línea"
        alPresionar={pie.agregarLinea}
      />
    </div>
    {pie.lineasAzules.map((linea, i) => (
      <CampoTexto
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is nothing but its place and its text
        key={i}
        pista={`Línea azul ${i + 1}`}
        valor={linea}
        alCambiar={texto => pie.cambiarLinea(i, texto)}
        mayusculas="todas"
        // A new one is there to be written.
        autoFocus={!linea}
        final={
          <BotonIcono
            icono="remove_circle_outline"
            etiqueta={`Eliminar línea ${i + 1}`}
            tamano={20}
            alPresionar={() => pie.quitarLinea(i)}
          />
        }
      />
    ))}
  </Lineas>
))

/**
 * Two ways of keeping things meet here: name and position wait for the save button like the other
 * texts, while drawing or removing the signature is stored at once. That is why an image alone
 * never makes the page ask before leaving.
 */
const Firma = observer(({ pie }: PropsParte) => (
  <>
    <Par>
      <CampoTexto
        etiqueta="Quién autoriza"
        pista="El nombre del negocio"
        valor={pie.firmaNombre}
        alCambiar={texto => pie.cambiar('firmaNombre', texto)}
      />
      <CampoTexto
        etiqueta="Cédula o puesto"
        pista="Opcional"
        valor={pie.firmaCedula}
        alCambiar={texto => pie.cambiar('firmaCedula', texto)}
      />
    </Par>
    <Lineas>
      <div className="cabeza">
        <Boton
          icono="draw"
          etiqueta={pie.firmaImagen ? 'Cambiar firma' : 'Agregar firma'}
          alPresionar={pie.firmar}
        />
        {pie.firmaImagen && (
          <>
            <img src={pie.firmaImagen} alt="Firma de quien autoriza" />
            <BotonIcono icono="delete_outline" etiqueta="Quitar firma" alPresionar={pie.quitarFirma} />
          </>
        )}
      </div>
    </Lineas>
  </>
))

/** All else on the page saves itself: nobody would expect these texts to be lost. */
async function salir(pie: ControladorPieCotizacion) {
  const respuesta = await preguntarSalida('lo que escribiste para el pie de tus cotizaciones')
  // No answer means staying, with the draft as it is.
  if (!respuesta) return
  // Any other answer leaves without saving. The save is awaited first, so if it fails the page
  // isn't left and the text is still there.
  if (respuesta === 'guardar') await pie.guardar()
  regresar(undefined, { rutaAlterna: '/' })
}

/** It waits as long as the program runs. */
const alDejar = () => ({
  titulo: 'Pie de cotización',
  subtitulo: 'Sin guardar',
  ruta: '',
  claveRecurso: '/configuracion-ventas',
})

/** The footer that new quotes start with. */
export const SeccionPieCotizacion = observer(() => {
  // Building the controller reads the settings, so PreferenciasApp has to be registered before
  // this section is shown.
  const pie = useControlador('ControladorPieCotizacion', () => new ControladorPieCotizacion())
  // Answers true at once, while the question to the user runs on by itself; salir then does the
  // going back if he agrees. Memoized, so that it stays the same function from one keystroke to
  // the next.
  const alRegresar = useCallback(() => {
    void intentar(salir, pie)
    return true
  }, [pie])
  // With nothing to lose no handler is given, and going back works as on any page.
  useAlRegresar(pie.tocado ? alRegresar : undefined)
  // alDejar lives outside the component and so is the same function on every render.
  useDejarPendiente(pie.tocado ? alDejar : undefined)
  return (
    <Seccion
      titulo="Pie de cotización por defecto"
      icono="description_outlined"
      subtitulo="Textos de factura, advertencia y líneas azules al cotizar."
    >
      <CampoTexto
        etiqueta={NOMBRES_AJUSTES.pieFacturaCotizacion}
        pista="Texto personalizado (opcional)"
        valor={pie.factura}
        alCambiar={texto => pie.cambiar('factura', texto)}
        mayusculas="todas"
      />
      <CampoTexto
        etiqueta={NOMBRES_AJUSTES.pieAdvertenciaCotizacion}
        pista="SE COTIZO 1 METRO DE CABLE..."
        valor={pie.advertencia}
        alCambiar={texto => pie.cambiar('advertencia', texto)}
        mayusculas="todas"
        lineas={2}
      />
      <LineasAzules pie={pie} />
      <Firma pie={pie} />
      <Botones>
        <Boton icono="restore_outlined" etiqueta="Restaurar de fábrica" alPresionar={pie.restaurar} />
        <Boton
          variante="relleno"
          icono="save_outlined"
          etiqueta="Guardar como predeterminado"
          alPresionar={pie.guardar}
        />
      </Botones>
    </Seccion>
  )
})
