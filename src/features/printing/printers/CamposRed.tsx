/*
 * Draws the fields of a network address over a DireccionRed, which holds the typed text, the error
 * and the storing. Typing only changes that text; Enter or leaving a field stores it, and the
 * button stores it before trying the connection.
 */
import { observer } from 'mobx-react-lite'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { ParConPuerto } from '#ui/fields/Par'
import type { DireccionRed } from './DireccionRed'
import { Nota } from './FilaAjuste'

/** Address and port of a printer, and whether it answers there. */
export const CamposRed = observer(({ red, nota }: { red: DireccionRed; nota: string }) => {
  // Leaving a field while the IP is blank does nothing, so just passing through shows no error.
  // Enter goes straight to confirmar and does show it.
  const asentar = () => red.ip.trim() && red.confirmar()
  return (
    <>
      <ParConPuerto>
        <CampoTexto
          etiqueta="IP"
          pista={red.de.ejemplo}
          valor={red.ip}
          alCambiar={red.escribirIp}
          error={red.error}
          alEnviar={red.confirmar}
          alSalir={asentar}
          sinCorreccion
        />
        <CampoTexto
          etiqueta="Puerto"
          tipo="cifras"
          valor={red.puerto}
          alCambiar={red.escribirPuerto}
          alEnviar={red.confirmar}
          alSalir={asentar}
        />
      </ParConPuerto>
      <Nota>{nota}</Nota>
      <Boton etiqueta="Probar conexión" icono="wifi_find_rounded" alPresionar={red.probar} />
    </>
  )
})
