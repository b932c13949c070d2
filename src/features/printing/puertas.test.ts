/*
 * Sends tickets, drawer pulses and PDFs through the whole way of printing and looks at what comes
 * out at its end: bytes at a local TCP server or a fake port, pages at a fake system printer, or a
 * notice. Each shop comes from `tiendaDePrueba`, whose settings decide which way a job takes, so
 * it has to be awaited before a job is sent. Queued jobs outlive the call that made them, which is
 * why results are awaited with `vi.waitFor`. Notices are read from the shared `avisos`, so some
 * cases clear its banner first, lest an older one be taken for the answer.
 */
import net, { type AddressInfo } from 'node:net'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { archivosNegocio } from '#data/media/archivosNegocio'
import type { Ajustes } from '#data/settings/ajustes'
import { tiendaDePrueba } from '#features/documents/pruebas'
import { obtenerPrimerosPasos } from '#features/onboarding/PrimerosPasos'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisos, type Banner, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { colaImpresion } from './ColaImpresion'
import { esHostValido } from './impresora'
import { ControladorImpresoras } from './printers/ControladorImpresoras'
import {
  abrirCajon,
  describirDestino,
  imprimirPdfSistema,
  imprimirTicketTexto,
  imprimirTicketVenta,
} from './puertas'
import { aVelocidad, elegirImpresoraLe } from './puertosImpresora'
import { impresoraBluetooth } from './ServicioImpresoraBluetooth'

/**
 * One sale serves every case that prints a ticket. Its folio is what titles and notices are
 * checked against, as in "ticket V-12".
 */
const venta = leerDocumentoVenta({
  folio: 'V-12',
  tipoDocumento: 'VENTA',
  items: [{ nombreArticulo: 'CLAVO', cantidad: 1, precioUnitario: 10 }],
  total: 10,
})

/** A black picture. */
const CUADRO =
  'iVBORw0KGgoAAAANSUhEUgAAABgAAAAYCAIAAABvFaqvAAAAFklEQVR42mNgGAWjYBSMglEwCoYPAAAG2AABHRZIjgAAAABJRU5ErkJggg=='

it.each([
  ['192.168.1.50', true],
  [' printer-01.local ', true],
  ['192.168.1.256', false],
  ['http://192.168.1.50', false],
  ['mi impresora', false],
  ['-a', false],
  ['', false],
])('takes %j for the address of a printer: %s', (host, valido) => {
  expect(esHostValido(host)).toBe(valido)
})

describe('a printer on the network', () => {
  // One entry for each connection, added only when the sender has closed its side, so an entry is
  // a whole job however many pieces it came in.
  let recibidos: Buffer[]
  let impresora: net.Server
  // Reads the port from the running server, so it can only be called once `beforeEach` has
  // finished listening.
  const enRed = (ajustes: Partial<Ajustes> = {}) =>
    tiendaDePrueba({
      impresoraTipo: 'RED',
      impresoraIp: '127.0.0.1',
      impresoraPuerto: (impresora.address() as AddressInfo).port,
      ...ajustes,
    })

  beforeEach(async () => {
    recibidos = []
    impresora = net.createServer({ allowHalfOpen: false }, socket => {
      const partes: Buffer[] = []
      socket.on('data', parte => partes.push(parte))
      socket.on('end', () => recibidos.push(Buffer.concat(partes)))
    })
    // Port 0 lets the system give any free port, so test runs side by side don't collide.
    await new Promise<void>(listo => impresora.listen(0, '127.0.0.1', listo))
  })
  afterEach(() => impresora.close())

  // The width in the header is low byte first: 47 + 1 × 256 = 303 columns, which is the 80 white
  // ones of the left margin plus the 223 of the page.
  it('gets a ticket as points as wide as its paper, and cuts it', async () => {
    await enRed({ impresoraAnchoMm: 58, impresoraMargenIzqMm: 10, impresoraMargenDerMm: 10 })
    await imprimirTicketVenta(venta)
    await vi.waitFor(() => expect(recibidos).toHaveLength(1))
    const [trabajo] = recibidos
    // 384 points less 80 on either side make a page of 223, after 80 white ones.
    expect([...trabajo!.subarray(0, 10)]).toEqual([27, 64, 27, 51, 24, 27, 42, 33, 47, 1])
    // The end of the job sets the line spacing back (27 50), feeds three lines (27 100 3) and cuts
    // (29 86 66 0). Without the first, the 24 dots set for the picture would stay in force for
    // whatever is printed next.
    expect([...trabajo!.subarray(-9)]).toEqual([27, 50, 27, 100, 3, 29, 86, 66, 0])
    // Header and end would look the same for an empty page, so some byte between them has to be
    // neither white nor a line feed.
    expect(trabajo!.subarray(10, -9).some(byte => byte !== 0 && byte !== 10)).toBe(true)
  })

  it('gets a ticket in its own letters under the logo of the shop', async () => {
    await enRed({ empresaLogoUrl: 'logo.png' })
    await archivosNegocio().guardar('logo.png', new Uint8Array(Buffer.from(CUADRO, 'base64')))
    const { hechos } = obtenerPrimerosPasos()
    await imprimirTicketTexto(venta)
    await vi.waitFor(() => expect(recibidos).toHaveLength(1))
    const titulo = recibidos[0]!.indexOf('TICKET VENTA')
    // What precedes the title is the logo. It opens with the line spacing of a picture, as
    // `logoTicket` gives only the bands and no reset of its own.
    const logo = recibidos[0]!.subarray(0, titulo)
    expect([...logo.subarray(0, 6)]).toEqual([27, 51, 24, 27, 42, 33])
    // A byte of 255 is eight black dots in a row, so over a hundred of them show that the picture
    // was drawn and not lost in the `catch` of `logoTicket`, which would print the ticket without
    // it.
    expect(logo.filter(byte => byte === 255).length).toBeGreaterThan(100)
    await vi.waitFor(() => expect(avisos.banner?.mensaje).toBe('Ticket enviado a impresora'))
    // The first step is marked when the job has ended well, not when it is queued, hence the check
    // after the notice.
    expect([...hechos]).toEqual(['impresora'])
  })

  // The call without `forzar` ends before the queue, since the setting is not on here. Only the
  // second one sends the pulse, so a single job arrives.
  it('opens the drawer only where the shop wants it', async () => {
    await enRed()
    await abrirCajon()
    await abrirCajon({ forzar: true })
    await vi.waitFor(() => expect(recibidos.map(trabajo => [...trabajo])).toEqual([[27, 112, 0, 25, 250]]))
  })

  it('is said to have opened it only where it has, and to be nowhere where its address is none', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    await enRed()
    const de = new ControladorImpresoras()
    await de.probarCajon()
    await vi.waitFor(() => expect(avisos.banner?.mensaje).toBe('Pulso enviado al cajón.'))
    await buscar('PreferenciasApp').cambiar({ impresoraPuerto: 1 })
    await de.probarCajon()
    await vi.waitFor(() => expect(avisos.banner?.mensaje).toContain('No se pudo abrir el cajón: '))
    de.red.escribirIp('999.1.1.1')
    await de.imprimirPrueba()
    await vi.waitFor(() => expect(avisos.banner?.mensaje).toContain('Escribe una IP válida'))
  })

  // The call resolves although the printer can't be reached, because it waits for the queue to
  // take the job and not for the printing. The retry works with the mended port since
  // `encolarTicket` hands over `destinoActual`, which reads the settings anew.
  it('that is looked for in the wrong place never fails a sale: once that is mended, the notice prints it', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    await enRed({ impresoraPuerto: 1 })
    await imprimirTicketVenta(venta)
    await vi.waitFor(() => expect(colaImpresion().trabajos[0]?.estado).toBe('error'))
    expect(avisos.banner?.mensaje).toContain('No se pudo imprimir ticket V-12')
    const { accion } = avisos.banner!
    expect(accion?.etiqueta).toBe('Reintentar')
    await buscar('PreferenciasApp').cambiar({ impresoraPuerto: (impresora.address() as AddressInfo).port })
    await accion?.alPresionar()
    await vi.waitFor(() => expect(recibidos).toHaveLength(1))
  })
})

describe('a printer of the system', () => {
  const elegida = { impresoraTipo: 'SISTEMA', impresoraSistemaTicketNombre: 'Mostrador' } as const

  // Without a name the printer is undefined, which leaves the choice to the system's dialog. The
  // drawer fails either way: a printer that gets pages has no queue to carry the pulse, and
  // `forzar` is needed to get as far as that error.
  it.each([
    [{ impresoraTipo: 'SISTEMA' }, 'Diálogo del sistema', undefined],
    [elegida, 'Mostrador', 'Mostrador'],
  ] as const)('gets a page: %j', async (ajustes, destino, impresora) => {
    const { plataforma } = await tiendaDePrueba(ajustes)
    await imprimirTicketVenta(venta)
    expect(plataforma.sistema.impresos).toMatchObject([{ impresora, titulo: 'ticket V-12' }])
    expect(describirDestino()).toBe(destino)
    await expect(abrirCajon({ forzar: true })).rejects.toThrow('elige una impresora térmica')
  })

  // With `impresoraWindowsDirecto` the same printer goes through the queue, so its job starts with
  // the reset 27 64 instead of being a PDF.
  it('that is a thermal one gets its own bytes', async () => {
    const { plataforma } = await tiendaDePrueba({ ...elegida, impresoraWindowsDirecto: true })
    await imprimirTicketVenta(venta)
    await vi.waitFor(() => expect(plataforma.sistema.crudos).toHaveLength(1))
    const [{ impresora, bytes }] = plataforma.sistema.crudos as [{ impresora: string; bytes: Uint8Array }]
    expect([impresora, ...bytes.subarray(0, 2)]).toEqual(['Mostrador', 27, 64])
  })
})

describe('a printer that the system knows by Bluetooth', () => {
  const puerto = { id: 'COM4', nombre: 'PT-210' }
  const enBluetooth = {
    impresoraTipo: 'BLUETOOTH',
    impresoraDireccion: 'COM4',
    impresoraNombre: 'PT-210',
  } as const
  const estados = () => colaImpresion().trabajos.map(({ estado }) => estado)

  it('opens the drawer and prints over one line, which is found again after the printer was off', async () => {
    const { serie } = (await tiendaDePrueba(enBluetooth)).plataforma
    serie.conectados = [puerto]
    expect(describirDestino()).toBe('Bluetooth PT-210')
    await abrirCajon({ forzar: true })
    await vi.waitFor(() => expect(estados()).toEqual(['terminado']))
    // The text is the drawer pulse 27 112 0 25 250, a letter for each byte. One port is still open
    // after the job, as the line is kept for the next.
    expect([serie.escrito, serie.abiertos.size]).toEqual(['\x1bp\0\x19ú', 1])

    serie.desconectar('COM4')
    await vi.waitFor(() => expect(impresoraBluetooth().estado).toBe('desconectada'))
    avisos.banner = undefined
    vi.spyOn(console, 'error').mockImplementation(() => {})
    await imprimirTicketTexto(venta)
    await vi.waitFor(() => expect(estados()).toEqual(['terminado', 'error']))
    const { accion, mensaje } = avisos.banner as unknown as Banner
    expect(mensaje).toContain('No se pudo abrir COM4')

    // The retry runs the failed job again and adds none, so the list stays at two.
    serie.conectados = [puerto]
    accion!.alPresionar()
    await vi.waitFor(() => expect(estados()).toEqual(['terminado', 'terminado']))
    expect(serie.escrito).toContain('TICKET VENTA')

    // One on a cable may speak faster than others.
    const abrir = vi.spyOn(serie, 'abrir')
    // The address becomes "COM4@19200", which `abrirPuerto` splits again. The same port at another
    // speed must be opened anew, or the kept line would go on at the old one.
    await buscar('PreferenciasApp').cambiar({ impresoraDireccion: aVelocidad('COM4', 19200) })
    await abrirCajon({ forzar: true })
    await vi.waitFor(() => expect(estados()).toEqual(['terminado', 'terminado', 'terminado']))
    expect(abrir.mock.calls).toEqual([['COM4', { baudios: 19200 }]])
    await impresoraBluetooth().desconectar()
    expect(serie.abiertos.size).toBe(0)
  })

  // The fake knows only the service ff00, so the search fails at 18f0, goes on to the next and
  // keeps that one in the address: "ble", the service and "aa". The job then connects with it
  // directly.
  it('is found by the browser itself where there is no computer', async () => {
    const { plataforma } = await tiendaDePrueba(enBluetooth)
    const escritos: Uint8Array[] = []
    plataforma.ble = {
      elegir: async () => ({ id: 'aa', nombre: 'MTP-II' }),
      conectar: async (_, { servicio }) => {
        if (!servicio.startsWith('0000ff00')) throw new Error('El dispositivo no tiene el servicio.')
        return {
          recibir: () => new Promise(() => {}),
          escribir: async bytes => void escritos.push(bytes),
          cerrar: async () => {},
        }
      },
    }
    const { id, nombre } = (await elegirImpresoraLe())!
    await buscar('PreferenciasApp').cambiar({ impresoraDireccion: id, impresoraNombre: nombre })
    await abrirCajon({ forzar: true })
    await vi.waitFor(() => expect(estados()).toEqual(['terminado']))
    expect([describirDestino(), escritos.length]).toEqual(['Bluetooth MTP-II', 1])
  })

  // The error is not the one that `abrirCajon` throws when there is no job, so `encolarTicket`
  // itself has to fail here.
  it('counts as none as long as nobody said which', async () => {
    await tiendaDePrueba({ impresoraTipo: 'BLUETOOTH' })
    expect(describirDestino()).toBe('Aún sin impresora')
    await expect(abrirCajon({ forzar: true })).rejects.toThrow('No hay impresora Bluetooth seleccionada')
  })
})

// The notice has `espera`, so the change due stays in front until it is removed. The second sale
// says nothing because the first left a mark in the device's preferences.
it('says once that there is no printer', async () => {
  await tiendaDePrueba()
  avisos.vaciar()
  mostrarBannerAviso({ titulo: 'Salida #0001 cobrada', mensaje: 'Cambio: $105.00' })
  await imprimirTicketVenta(venta)
  expect(avisos.banner).toMatchObject({ mensaje: 'Cambio: $105.00' })
  avisos.quitar(avisos.banner!.id)
  expect(avisos.banner).toMatchObject({ titulo: 'Ticket sin imprimir' })
  avisos.banner = undefined
  await imprimirTicketVenta(venta)
  expect(avisos.banner).toBeUndefined()
})

// The print can't be awaited at once, as it stands still until the dialog is answered. The new
// result must be set before closing with `true`, because that sets off the second attempt.
it('asks for one more press where a document took too long for the browser to print it', async () => {
  const { sistema } = (await tiendaDePrueba()).plataforma
  sistema.resultadoImpresion = { impreso: false, motivo: 'No', faltaToque: true }
  const impresion = imprimirPdfSistema(new Uint8Array([1]), 'Etiquetas')
  await vi.waitFor(() => expect(navegador.pila.length).toBeGreaterThan(0))
  sistema.resultadoImpresion = { impreso: true }
  navegador.cerrarEntrada(navegador.pila.at(-1)!, true)
  await impresion
  expect(sistema.impresos).toMatchObject([{ titulo: 'Etiquetas' }])
})
