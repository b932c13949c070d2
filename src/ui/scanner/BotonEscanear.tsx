import { observer } from 'mobx-react-lite'
import { BotonIcono } from '../fields/BotonIcono'
import { camaras } from './camaras'
import { escanearCodigo, escanearVarios } from './escanearCodigo'
import { leeConLaser } from './laser'

interface PropsBoton {
  /** What is scanned, over the picture: "Escanear serie". */
  titulo?: string
  alLeer: (codigo: string) => unknown
  /** Many come one after the other: the camera stays open until all are read. */
  seguido?: boolean
  tamano?: number
  estilo?: 'tonal'
}

/** Reads a code by camera, where there is one: it stands wherever a scanner's codes are taken. */
export const BotonEscanear = observer(({ titulo, alLeer, seguido, ...boton }: PropsBoton) =>
  camaras.puedeLeer ? (
    <BotonIcono
      {...boton}
      icono="qr_code_scanner"
      etiqueta={titulo ?? 'Escanear código'}
      sinTab
      alPresionar={async () => {
        if (seguido && !leeConLaser()) return escanearVarios(titulo, alLeer)
        const codigo = await escanearCodigo(titulo)
        if (codigo) await alLeer(codigo)
      }}
    />
  ) : null,
)
