/*
 * Offers Bluetooth devices as lines that can be read and written like any other. Choosing a device
 * keeps it in a map, and connecting looks it up there by its id. Opening a line subscribes to the
 * device under a time limit; from then on its notifications fill a `BytesRecibidos`, from which
 * the line reads, while writes go straight to a characteristic in small parts. Browser errors are
 * put into words on the way out, and when connecting fails, Bluetooth being off outranks other
 * reasons.
 */
import { type BluetoothLe, type CanalLe, ErrorSinEleccion, ErrorSinServicio } from '../BluetoothLe'
import { BytesRecibidos } from '../BytesRecibidos'
import type { Linea } from '../Linea'

/**
 * One limit for all of it: connecting, finding the service and starting the notifications.
 */
const MS_PARA_CONECTAR = 12_000
/** What fits into one write on every device. */
const BYTES_POR_ENVIO = 20

const APAGADO = 'El Bluetooth de este equipo está apagado o no existe.'

/**
 * By the `name` of the browser's error; one that isn't listed gets the text the caller passes.
 */
const mensajes: Record<string, string> = {
  SecurityError: 'El navegador no permite usar Bluetooth aquí.',
  NotSupportedError: 'Este equipo no tiene Bluetooth LE.',
}

/** What went wrong, in words. */
const explicar = (error: unknown, resto: string) =>
  new Error(mensajes[(error as Error).name] ?? resto, { cause: error })

/** Low energy devices by way of the browser; nothing where it has none. */
export function bluetoothNavegador(): BluetoothLe | undefined {
  const { bluetooth } = navigator
  if (!bluetooth) return undefined
  const elegidos = new Map<string, BluetoothDevice>()
  // If the browser can't tell, Bluetooth counts as on, so that the error at hand is kept instead
  // of being blamed on the adapter.
  const estaApagado = async () => !(await bluetooth.getAvailability().catch(() => true))

  // Looks among the devices chosen in this session first, then among those the browser still lets
  // this page use, where it can list them. A browser that can't, or refuses, counts as knowing
  // none, and the user has to choose again.
  const buscar = async (id: string) => {
    const conocidos = elegidos.has(id) ? [] : ((await bluetooth.getDevices?.().catch(() => [])) ?? [])
    for (const dispositivo of conocidos) elegidos.set(dispositivo.id, dispositivo)
    const dispositivo = elegidos.get(id)
    if (!dispositivo) throw new ErrorSinEleccion('El navegador olvidó este dispositivo. Vuelve a elegirlo.')
    return dispositivo
  }

  return {
    async elegir(servicios, nombres) {
      try {
        // Many don't say from afar what they offer.
        const cuales = nombres
          ? { filters: nombres.map(namePrefix => ({ namePrefix })) }
          : { acceptAllDevices: true }
        // The browser later refuses access to services that weren't named here, even on a device
        // the user chose, so this list must hold whatever `conectar` will ask for.
        const dispositivo = await bluetooth.requestDevice({ ...cuales, optionalServices: [...servicios] })
        elegidos.set(dispositivo.id, dispositivo)
        return { id: dispositivo.id, nombre: dispositivo.name || dispositivo.id }
      } catch (error) {
        // The same error comes when the user closes the list and when there is no device to be
        // had. Only the adapter's state tells them apart: off is a failure, on means nothing was
        // chosen.
        if ((error as Error).name === 'NotFoundError') {
          if (!(await estaApagado())) return undefined
          throw new Error(APAGADO, { cause: error })
        }
        throw explicar(error, 'No se pudo buscar por Bluetooth.')
      }
    },
    async conectar(id, canal) {
      // Outside the `try`, so that a forgotten device is reported as such even with Bluetooth off.
      const dispositivo = await buscar(id)
      try {
        return await abrirLinea(dispositivo, canal)
      } catch (error) {
        throw (await estaApagado()) ? new Error(APAGADO, { cause: error }) : error
      }
    },
  }
}

async function abrirLinea(dispositivo: BluetoothDevice, canal: CanalLe): Promise<Linea> {
  const nombre = dispositivo.name || 'el dispositivo Bluetooth'
  const recibidos = new BytesRecibidos()
  const perdido = () => recibidos.terminar(new Error(`Se desconectó ${nombre}.`))
  // The listener goes first: otherwise hanging up on purpose would be told as a loss.
  const soltar = () => {
    dispositivo.removeEventListener('gattserverdisconnected', perdido)
    dispositivo.gatt?.disconnect()
  }
  let reloj: ReturnType<typeof setTimeout> | undefined
  try {
    // This promise can only fail, so the race is either won by the subscription or lost to the
    // clock.
    const tarde = new Promise<never>((_, rechazar) => {
      reloj = setTimeout(() => rechazar(new Error(`${nombre} no respondió.`)), MS_PARA_CONECTAR)
    })
    const escritura = await Promise.race([tarde, suscribir(dispositivo, canal, recibidos)])
    dispositivo.addEventListener('gattserverdisconnected', perdido)
    return {
      recibir: () => recibidos.recibir(),
      escribir: async bytes => {
        // A device without a writable characteristic is still good for listening; writing to it
        // does nothing and reports no error.
        if (!escritura) return
        try {
          await escribir(escritura, bytes, canal.entero ? bytes.length : BYTES_POR_ENVIO)
        } catch (error) {
          throw new Error(`No se pudo enviar a ${nombre}.`, { cause: error })
        }
      },
      cerrar: async () => {
        // Ended without an error, unlike in `perdido`: closing is no failure.
        soltar()
        recibidos.terminar()
      },
    }
  } catch (error) {
    soltar()
    // The timeout's own error has the plain name `Error` and already speaks to the user. The
    // browser's have names such as `NetworkError` and still need words.
    if ((error as Error).name === 'Error') throw error
    throw explicar(error, `No se pudo conectar con ${nombre}.`)
  } finally {
    clearTimeout(reloj)
  }
}

/** Listens to what the device says. Answers what it can be written to by. */
async function suscribir(dispositivo: BluetoothDevice, canal: CanalLe, recibidos: BytesRecibidos) {
  const servidor = await dispositivo.gatt!.connect()
  const servicio = await servidor.getPrimaryService(canal.servicio).catch(() => {
    throw new ErrorSinServicio('El dispositivo no tiene el servicio Bluetooth configurado.')
  })
  const todas = await servicio.getCharacteristics()
  // The browser gives uuids as full lowercase text and they are compared as they stand, so a short
  // or uppercase one would not be found.
  const habla = todas.find(({ uuid }) => uuid === canal.caracteristica)
  // Without a configured characteristic nothing is listened to, and the line serves for writing.
  if (canal.caracteristica) {
    if (!habla?.properties.notify && !habla?.properties.indicate)
      throw new ErrorSinServicio('El dispositivo no manda datos por la característica Bluetooth configurada.')
    // Listening starts before the notifications do, so that the first value isn't missed.
    habla.addEventListener('characteristicvaluechanged', () => {
      const { buffer, byteOffset, byteLength } = habla.value!
      // The view may cover just part of its buffer, hence offset and length; the copy keeps the
      // bytes apart from the browser's memory.
      recibidos.llegar(new Uint8Array(buffer, byteOffset, byteLength).slice())
    })
    await habla.startNotifications()
  }
  const seEscribe = ({ properties }: BluetoothRemoteGATTCharacteristic) =>
    properties.write || properties.writeWithoutResponse
  // Another one beside it may be for something else, as its settings.
  return habla && seEscribe(habla) ? habla : todas.find(seEscribe)
}

/**
 * Each part waits for the one before, which keeps the order and avoids overlapping operations on
 * the device. With 45 bytes and 20 per write, `desde` is 0, 20 and 40, and the last part has 5.
 * Empty input sends nothing.
 */
async function escribir(escritura: BluetoothRemoteGATTCharacteristic, bytes: Uint8Array, porEnvio: number) {
  for (let desde = 0; desde < bytes.length; desde += porEnvio) {
    const parte = bytes.slice(desde, desde + porEnvio)
    // Where a characteristic takes both kinds of write, the one without a response is used.
    if (escritura.properties.writeWithoutResponse) await escritura.writeValueWithoutResponse(parte)
    else await escritura.writeValueWithResponse(parte)
  }
}
