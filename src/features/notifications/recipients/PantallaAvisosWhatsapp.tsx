/*
 * Fills the shared recipients page with what the WhatsApp list needs, and sets beside it the state
 * of the service, the balance, a test message and the way to the history. The shared page creates
 * the form and passes it on through columna2, so the test button works on the very list being
 * edited.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { ChipCreditos } from '#features/access/puertas'
import { type Creditos, leerCreditos, textoCreditos } from '#features/access/saldoCreditos'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'
import { mostrarCampoInvalido } from '#ui/forms/mostrarCampoInvalido'
import { Seccion } from '#ui/pages/Seccion'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { ServiciosNube } from '../ServiciosNube'
import { enviarPrueba } from './enviarPrueba'
import type { FormularioDestinos } from './nuevoFormularioDestinos'
import { PaginaDestinos } from './PaginaDestinos'

/** The test goes to the list as it stands there: it is saved first. */
async function guardarYProbar(formulario: FormularioDestinos): Promise<void> {
  // Without a list from guardar no test goes out: a falla is shown at its own field, and with none
  // the function just ends.
  const lista = await formulario.guardar()
  const { falla, porDecir: mensaje } = formulario
  if (!lista) return falla && mostrarCampoInvalido(falla.campo, { mensaje })
  // The form starts again from the list that guardar returned, one recipient a line, which may
  // differ from what was typed.
  formulario.reiniciar({ lista: lista.join('\n') })
  // This must come last: it first sends waiting changes to the cloud, which then writes to the
  // recipients it knows. It reports success or failure itself.
  await enviarPrueba()
}

/** What is left to send with, and where more of it is bought. */
function Saldo() {
  const [creditos, setCreditos] = useState<Creditos>()
  useEffect(() => {
    void leerCreditos().then(setCreditos)
  }, [])
  // Nothing is drawn until the balance has been read, nor when there is no text for it.
  if (!creditos || !textoCreditos(creditos)) return null
  return (
    <div>
      <ChipCreditos creditos={creditos} />
    </div>
  )
}

/**
 * An observer, since it reads guardando: the test button is disabled while the form saves, so a
 * second press can't start another save.
 */
const Cuenta = observer(({ formulario }: { formulario: FormularioDestinos }) => {
  const servicios = useControlador('ServiciosNube', () => new ServiciosNube())
  const activo = servicios.activo('whatsapp')
  return (
    <Seccion
      titulo="Cuenta y saldo"
      icono="shield_outlined"
      subtitulo="Credenciales protegidas en el servidor de Tiendora."
      accesorio={<EtiquetaEstado texto={servicios.texto('whatsapp')} activa={activo} />}
    >
      <div>
        La dirección del servicio, el usuario y la clave de acceso se generan y resguardan cifrados en el
        servidor. Aquí solo administras los teléfonos destinatarios y ves tu saldo.
      </div>
      <Saldo />
      <Boton
        variante="tonal"
        icono="send_outlined"
        etiqueta="Enviar prueba (bienvenida)"
        deshabilitado={formulario.guardando}
        alPresionar={() => guardarYProbar(formulario)}
      />
      <Boton
        icono="history"
        etiqueta="Historial de envíos"
        alPresionar={() => abrirRuta('/historial-whatsapp')}
      />
    </Seccion>
  )
})

/**
 * Takes out letters of every alphabet, for which \p{L} needs the u flag. Digits, spaces and line
 * breaks stay: "Ana 2221234567" becomes " 2221234567". It also serves where the text keyboard is
 * shown and letters can be typed.
 */
const sinLetras = (texto: string) => texto.replace(/\p{L}+/gu, '')
/** An iPhone's keys for numbers have none that leads to the next line. */
const conTeclasDeNumero = () => !('standalone' in navigator)

/** Who gets the notices of the business by WhatsApp, and whether they arrive. */
export default function PantallaAvisosWhatsapp() {
  return (
    <PaginaDestinos
      clase="whatsapp"
      titulo="Avisos por WhatsApp"
      icono="chat_outlined"
      introduccion="Administra los números destinatarios y consulta tu saldo de mensajes."
      subtitulo="Escribe un número de 10 dígitos por línea."
      etiqueta="Números de WhatsApp"
      ejemplo={'2221234567\n2229876543'}
      escritura={{ tipo: conTeclasDeNumero() ? 'telefono' : 'texto', filtro: sinLetras }}
      columna2={f => <Cuenta formulario={f} />}
    />
  )
}
