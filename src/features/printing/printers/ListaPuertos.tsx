import { observer } from 'mobx-react-lite'
import { mensajeDeError } from '#data/cloud/errores'
import type { PuertoHallado } from '#platform/PuertoSerie'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { FilaLista } from '#ui/lists/FilaLista'
import { alcanzaImpresoras, elegirImpresoraLe, hayBluetoothLe } from '../puertosImpresora'
import { Nota } from './FilaAjuste'
import type { PuertosHallados } from './PuertosHallados'

interface PropsPuertos {
  puertos: PuertosHallados
  /**
   * The result may be a promise: cerca awaits it, so a failure while taking the device into use is
   * reported there too.
   */
  usar: (puerto: PuertoHallado) => unknown
}

/** Finds a printer among the devices that the system knows by Bluetooth or cable, or takes the name of its port. */
export const ListaPuertos = observer(({ puertos, usar }: PropsPuertos) => {
  const { todos, escrito } = puertos
  // Blank text trims to an empty string, which both leaves the button without an action and makes
  // usarEscrito do nothing when the field is submitted.
  const propio = escrito.trim()
  const cerca = async () => {
    try {
      // A falsy result means that nothing was picked, and it ends quietly without a notice.
      const hallada = await elegirImpresoraLe()
      if (hallada) await usar(hallada)
    } catch (error) {
      mostrarAviso('Impresora', mensajeDeError(error, 'No se pudo buscar por Bluetooth.'), { segundos: 8 })
    }
  }
  // A typed port has no separate name, so the same text serves as both: " COM4 " gives id and
  // nombre "COM4".
  const usarEscrito = () => propio && usar({ id: propio, nombre: propio })
  return (
    <>
      <Boton
        variante="tonal"
        etiqueta="Escanear impresoras"
        icono="bluetooth_searching"
        alPresionar={alcanzaImpresoras() ? puertos.buscar : cerca}
      />
      {todos?.map(({ id, nombre }) => (
        <FilaLista
          key={id}
          completa
          icono="print_outlined"
          titulo={nombre.trim() || id}
          datos={[nombre !== id && id]}
          final={<Boton etiqueta="Usar" alPresionar={() => usar({ id, nombre: nombre.trim() || id })} />}
        />
      ))}
      <Nota>
        {todos?.length === 0 && 'Sin resultados. '}
        {alcanzaImpresoras()
          ? 'Una impresora Bluetooth se empareja primero con este equipo, en los ajustes del sistema.'
          : 'Enciende la impresora y tenla cerca.'}
      </Nota>
      {todos && hayBluetoothLe() && (
        <Boton variante="texto" etiqueta="Buscar cerca (Bluetooth LE)" alPresionar={cerca} />
      )}
      {todos && (
        <div style={{ display: 'grid', gridTemplateColumns: '1fr auto', gap: 12, alignItems: 'end' }}>
          <CampoTexto
            etiqueta="¿No aparece? Escribe su puerto"
            pista="COM4"
            valor={escrito}
            alCambiar={puertos.escribir}
            alEnviar={usarEscrito}
            sinCorreccion
          />
          <Boton etiqueta="Usar" alPresionar={propio ? usarEscrito : undefined} />
        </div>
      )}
    </>
  )
})
