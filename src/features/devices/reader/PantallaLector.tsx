import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { camaras } from '#ui/scanner/camaras'
import { escanearCodigo } from '#ui/scanner/escanearCodigo'
import { interpretarEscaneo } from '#ui/scanner/lecturaEscaneo'
import { FilaCopiable } from '#ui/text/FilaCopiable'

const DETALLES = {
  camara: 'Escanea códigos de barras y QR con la cámara.',
  pda: 'Usa el láser integrado de la terminal (botón de escaneo).',
}

function explicar(leido: string): string {
  const { nombre = '-', clave, esQrEtiqueta } = interpretarEscaneo(leido)
  if (esQrEtiqueta) return `QR de etiqueta · nombre: ${nombre} · clave: ${clave ?? '-'}`
  return clave ? `Código de barras / clave: ${clave}` : 'Texto (se buscaría por nombre)'
}

/** How this device reads codes, and a reading that changes nothing. */
export default observer(function PantallaLector() {
  const preferencias = buscar('PreferenciasApp')
  const { lectorCodigo, feedbackEscaner } = preferencias
  const [leido, setLeido] = useState('')
  const probar = async () => {
    const codigo = await escanearCodigo('Probar lectura')
    if (codigo) setLeido(codigo)
  }
  return (
    <PaginaColumnas
      titulo="Lector de código"
      icono="qr_code_scanner"
      columna1={
        <Seccion
          titulo="Método de lectura"
          icono="tune_rounded"
          subtitulo="Se guarda solo en este dispositivo. Una pistola USB o Bluetooth funciona siempre."
        >
          <SelectorSegmentos
            etiqueta="Lector de código de barras"
            valor={lectorCodigo}
            opciones={[
              { valor: 'camara', etiqueta: 'Cámara', icono: 'photo_camera' },
              { valor: 'pda', etiqueta: 'Scanner PDA (láser)', icono: 'barcode_reader' },
            ]}
            alCambiar={metodo => preferencias.cambiar({ lectorCodigo: metodo })}
          />
          {DETALLES[lectorCodigo]}
          <Interruptor
            etiqueta="Vibración al escanear"
            detalle="Retroalimento háptico al leer un código en inventario y ventas"
            valor={feedbackEscaner}
            alCambiar={vibrar => preferencias.cambiar({ feedbackEscaner: vibrar })}
          />
        </Seccion>
      }
      columna2={
        <Seccion
          titulo="Prueba de lectura"
          icono="qr_code_scanner"
          subtitulo="Verifica un código sin afectar tu inventario."
        >
          {camaras.puedeLeer ? (
            <Boton icono="qr_code_scanner" etiqueta="Probar lectura" alPresionar={probar} />
          ) : (
            'Este equipo no tiene cámara. Conecta una, o usa una pistola: escribe por ti lo que lee.'
          )}
          {leido && (
            <>
              <FilaCopiable etiqueta="Texto leído" valor={leido} />
              <FilaCopiable etiqueta="Interpretación" valor={explicar(leido)} />
            </>
          )}
        </Seccion>
      }
    />
  )
})
