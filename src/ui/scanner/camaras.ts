import { makeAutoObservable, runInAction } from 'mobx'
import { leeConLaser } from './laser'

/** Whether there is something to read codes with, besides a scanner that types them. */
class Camaras {
  hay = false
  #mirando = false

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  /** A handheld terminal reads with the laser that it has. */
  get puedeLeer(): boolean {
    this.mirar()
    return this.hay || leeConLaser()
  }

  /** From the first one who asks on; a camera may be plugged in at any time. */
  private mirar() {
    const { mediaDevices } = globalThis.navigator ?? {}
    if (this.#mirando || !mediaDevices?.enumerateDevices) return
    this.#mirando = true
    const contar = async () => {
      const equipos = await mediaDevices.enumerateDevices().catch(() => [])
      runInAction(() => {
        this.hay = equipos.some(({ kind }) => kind === 'videoinput')
      })
    }
    void contar()
    mediaDevices.addEventListener?.('devicechange', contar)
  }
}

export const camaras = new Camaras()
