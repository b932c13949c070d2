/*
 * Lets a page answer network requests although the sockets belong to the host. A request that
 * reaches a listening server gets a number and waits, as an open promise, until the page has
 * fetched it with siguiente and sent its answer back with contestar under that number. Requests
 * and fetches meet in two queues, whichever side comes first. Every server has a number too, and
 * closing it releases the fetches that are still waiting.
 */
import type { Porteria } from '#data/access/Porteria'
import type { ServidorHttpRemoto } from '#platform/host/FuncionesAnfitrion'
import type { ContestacionHttp, PeticionHttp, ServidorAbierto, ServidorHttp } from '#platform/ServidorHttp'
import { sinAjustesDeNadie } from './sinAjustesDeNadie'

interface Espera {
  numero: number
  peticion: PeticionHttp
}

class ServidorPagina {
  abierto?: ServidorAbierto
  private numeros = 0
  private porAtender: Espera[] = []
  private siguientes: ((espera?: Espera) => void)[] = []
  private contestar = new Map<number, (contestacion: ContestacionHttp) => void>()

  /**
   * Stays an instance arrow because it is handed over detached in escuchar. A fetch that already
   * waits gets the request at once; it queues only where none does.
   */
  atender = (peticion: PeticionHttp) =>
    new Promise<ContestacionHttp>(cumplir => {
      const espera = { numero: ++this.numeros, peticion }
      this.contestar.set(espera.numero, cumplir)
      const siguiente = this.siguientes.shift()
      if (siguiente) siguiente(espera)
      else this.porAtender.push(espera)
    })

  siguiente = () =>
    new Promise<Espera | undefined>(cumplir => {
      // Requests that came before the closing are still handed out. Undefined means closed and
      // nothing left, which tells the page to stop fetching.
      const espera = this.porAtender.shift()
      if (espera || !this.abierto) cumplir(espera)
      else this.siguientes.push(cumplir)
    })

  responder(numero: number, contestacion: ContestacionHttp) {
    this.contestar.get(numero)?.(contestacion)
    this.contestar.delete(numero)
  }

  async cerrar() {
    const abierto = this.abierto
    // Cleared before the waiting fetches are released, so that one that follows at once gets
    // undefined and doesn't wait for ever.
    this.abierto = undefined
    for (const siguiente of this.siguientes.splice(0)) siguiente(undefined)
    await abierto?.cerrar()
  }
}

/** The servers that one page has opened for the network: it fetches the requests and gives the answers. */
export class ServidoresPagina implements ServidorHttpRemoto {
  private servidores = new Map<number, ServidorPagina>()
  private numeros = 0

  constructor(
    private http: ServidorHttp,
    private porteria: Pick<Porteria, 'paraOtros'>,
  ) {}

  async escuchar(opciones: Parameters<ServidorHttpRemoto['escuchar']>[0]) {
    const servidor = new ServidorPagina()
    servidor.abierto = await this.http.escuchar({ ...opciones, atender: servidor.atender })
    this.servidores.set(++this.numeros, servidor)
    return { servidor: this.numeros, puerto: servidor.abierto.puerto }
  }

  async siguiente(servidor: number) {
    return this.servidores.get(servidor)?.siguiente()
  }

  async contestar(servidor: number, numero: number, contestacion: ContestacionHttp) {
    // The answer is filtered before it leaves for the network; the server is looked up afterwards,
    // as it may have closed during the wait.
    const suya = await sinAjustesDeNadie(contestacion, this.porteria)
    this.servidores.get(servidor)?.responder(numero, suya)
  }

  async cerrar(servidor: number) {
    const abierto = this.servidores.get(servidor)
    this.servidores.delete(servidor)
    await abierto?.cerrar()
  }

  direcciones() {
    return this.http.direcciones()
  }

  async terminar() {
    await Promise.all([...this.servidores.keys()].map(numero => this.cerrar(numero)))
  }
}
