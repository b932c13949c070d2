import type { NubeRemota } from '#platform/host/FuncionesAnfitrion'
import type { EntradaGoogle } from '#platform/node/EntradaGoogle'
import type { NubeNode } from '#platform/node/NubeNode'
import type { CanalVivo } from '#platform/PuertoNube'
import type { LlavesPagina } from './LlavesPagina'

/** The live channels and sign-ins of one page. */
export class NubePagina implements NubeRemota {
  private canales = new Map<number, CanalVivo>()
  private entradas = new Map<number, EntradaGoogle>()
  private numeros = 0
  private terminada = false

  constructor(
    private nube: NubeNode,
    private llaves: LlavesPagina,
  ) {}

  async direcciones() {
    return this.nube.direcciones
  }

  async abrirCanal(url: string) {
    const canal = await this.nube.abrirCanal(this.llaves.enDireccion(url))
    // The page may have left meanwhile.
    if (this.terminada) await canal.cerrar()
    this.canales.set(++this.numeros, canal)
    return this.numeros
  }

  async recibir(numero: number) {
    return this.canales.get(numero)?.recibir()
  }

  async enviar(numero: number, texto: string) {
    const canal = this.canales.get(numero)
    if (!canal) throw new Error('El canal ya se cerró')
    return canal.enviar(texto)
  }

  async cerrarCanal(numero: number) {
    const canal = this.canales.get(numero)
    this.canales.delete(numero)
    await canal?.cerrar()
  }

  async empezarGoogle() {
    const entrada = this.nube.empezarGoogle()
    const url = await entrada.iniciar()
    this.entradas.set(++this.numeros, entrada)
    return { numero: this.numeros, url }
  }

  async terminarGoogle(numero: number, abierta: boolean) {
    const entrada = this.entradas.get(numero)
    this.entradas.delete(numero)
    if (abierta) return entrada?.terminar()
    entrada?.cancelar()
    return undefined
  }

  async terminar() {
    this.terminada = true
    for (const canal of this.canales.values()) void canal.cerrar()
    for (const entrada of this.entradas.values()) entrada.cancelar()
  }
}
