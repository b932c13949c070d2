/*
 * Shows the chosen printer and, below it, the ways to find another: a scan of the system's ports,
 * a search by Bluetooth LE, or a typed port name. Each way ends in the same usar callback, with an
 * id and a name, so the caller alone decides what to store. The results and the typed text belong
 * to Hallados and are lost when it leaves the page.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useState } from 'react'
import { mensajeDeError } from '#data/cloud/errores'
import { plataforma } from '#platform/Plataforma'
import type { PuertoHallado } from '#platform/PuertoSerie'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { FilaLista } from '#ui/lists/FilaLista'
import { avisarImpresora } from '../avisarImpresora'
import {
  alcanzaImpresoras,
  aVelocidad,
  elegirImpresoraLe,
  hayBluetoothLe,
  partirDireccion,
} from '../puertosImpresora'
import { Nota } from './FilaAjuste'

interface PropsElegir {
  /** The one that was chosen; empty where there is none yet. */
  direccion: string
  nombre: string
  estado?: string
  /**
   * Gets the whole address with the new speed in it, not the speed alone.
   */
  alCambiar: (direccion: string) => unknown
  usar: (puerto: PuertoHallado) => unknown
  /** What else can be done with the chosen one. */
  children?: ReactNode
}

/** A printer that the system knows by Bluetooth or cable: which one it is, how fast it speaks, and the way to another. */
export const ElegirPuerto = observer(
  ({ direccion, nombre, estado, alCambiar, usar, children }: PropsElegir) => {
    // The speed travels inside the address, so it needs no setting of its own. It is offered only
    // for a cable.
    const { puerto, baudios, conCable } = partirDireccion(direccion)
    return (
      <>
        {direccion ? (
          <>
            <FilaLista
              completa
              icono="print_outlined"
              titulo={nombre || puerto}
              datos={[nombre && nombre !== puerto && puerto]}
              estado={estado}
            />
            {conCable && (
              <Desplegable
                etiqueta="Velocidad (baudios)"
                ayuda="Solo para cable serial: cámbiala si salen letras extrañas. Su hoja de autoprueba dice cuál es."
                valor={baudios}
                opciones={VELOCIDADES}
                alCambiar={nueva => alCambiar(aVelocidad(direccion, nueva))}
              />
            )}
            {children}
          </>
        ) : (
          'Sin impresora guardada. Búscala aquí y presiona "Usar".'
        )}
        <Hallados usar={usar} />
      </>
    )
  },
)

/**
 * Declared below the component that uses it, which works because it is read on render, when the
 * module has already run to its end.
 */
const VELOCIDADES = [2400, 4800, 9600, 19200, 38400, 57600, 115200].map(valor => ({
  valor,
  etiqueta: String(valor),
}))

/** What a search finds; some systems name no ports, and then the name is typed. */
function Hallados({ usar }: Pick<PropsElegir, 'usar'>) {
  // Undefined until the first scan, and an empty list when a scan found nothing. "Sin resultados"
  // and the field for typing a port depend on that difference: the field appears after any
  // finished scan, even one with results.
  const [todos, setTodos] = useState<readonly PuertoHallado[]>()
  const [escrito, setEscrito] = useState('')
  const propio = escrito.trim()
  // The main button does this where the app can't list ports; elsewhere it is a second way,
  // offered after a scan if there is Bluetooth LE. If no printer comes back, nothing changes.
  // Since usar is awaited inside the try, its failure is told here too.
  const cerca = async () => {
    try {
      const hallada = await elegirImpresoraLe()
      if (hallada) await usar(hallada)
    } catch (error) {
      avisarImpresora('Impresora', mensajeDeError(error, 'No se pudo buscar por Bluetooth.'), error)
    }
  }
  // Enter calls this directly, without the button that is off while the field is blank, so it
  // checks for itself. A typed port has no other name: " COM4 " gives COM4 as both id and name.
  const usarEscrito = () => propio && usar({ id: propio, nombre: propio })
  return (
    <>
      <Boton
        variante="tonal"
        etiqueta="Escanear impresoras"
        icono="bluetooth_searching"
        alPresionar={alcanzaImpresoras() ? async () => setTodos(await plataforma().serie.listar()) : cerca}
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
            alCambiar={setEscrito}
            alEnviar={usarEscrito}
            sinCorreccion
          />
          <Boton etiqueta="Usar" alPresionar={propio ? usarEscrito : undefined} />
        </div>
      )}
    </>
  )
}
