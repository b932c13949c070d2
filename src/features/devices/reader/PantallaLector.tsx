/*
 * Shows which article a code stands for and what it would cost, next to the settings for reading
 * codes. A reading comes from the button through `probar` or straight from `useAtajos`, and both
 * ways meet in `mostrar`, which waits for `articuloDe` and then keeps the text and its answer.
 * `explicar` works from the kept text at each drawing. The settings are handed to the preferences
 * as soon as they change, with no button to save them.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { cargarCampanas } from '#business/price/ListaCampanas'
import { precioHoy } from '#business/price/precioHoy'
import { redondear2 } from '#data/database/valores'
import { cargarCodigos, leerCodigo } from '#features/catalogue/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { camaras } from '#ui/scanner/camaras'
import { escanearCodigo } from '#ui/scanner/escanearCodigo'
import { leeConLaser, puedeTenerLaser } from '#ui/scanner/laser'
import { interpretarEscaneo } from '#ui/scanner/lecturaEscaneo'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { formatearDinero } from '#ui/text/formato'

const DETALLES = {
  camara: 'Escanea códigos de barras y QR con la cámara.',
  pda: 'Usa el láser integrado de la terminal (botón de escaneo).',
}

/**
 * Tells only how the text is understood and never looks into the catalogue, so a key can appear
 * here though no article has it.
 */
function explicar(leido: string): string {
  const { nombre = '-', clave, esQrEtiqueta } = interpretarEscaneo(leido)
  if (esQrEtiqueta) return `QR de etiqueta · nombre: ${nombre} · clave: ${clave ?? '-'}`
  return clave ? `Código de barras / clave: ${clave}` : 'Texto (se buscaría por nombre)'
}

/** What the till would take for it, and what that costs. */
async function articuloDe(leido: string): Promise<string> {
  // `leerCodigo` and `precioHoy` are called without waiting, so codes and campaigns must be loaded
  // before them. Neither load needs the other, so they run together.
  await Promise.all([cargarCodigos(leido), cargarCampanas()])
  const { exacto, articulos, variante, cantidad, kilos } = leerCodigo(leido)
  if (!exacto) return 'Ninguno tiene ese código'
  // A bag that the scale has labelled costs what is in it.
  const pesado = kilos === undefined ? '' : ` · ${kilos.toFixed(3)} kg`
  return articulos
    .map(articulo => {
      // The quantity counts twice: `precioHoy` is asked for the price at that quantity, and the
      // price is then multiplied by it. Three pieces at 12.50 give 37.50, rounded only after the
      // product.
      const importe = redondear2(cantidad * precioHoy(articulo, cantidad, variante).pagado)
      return `${articulo.nombre}${pesado} · ${formatearDinero(importe)}`
    })
    .join('\n')
}

/** How this device reads codes, and a reading that changes nothing. */
export default observer(function PantallaLector() {
  const preferencias = buscar('PreferenciasApp')
  const { feedbackEscaner } = preferencias
  // Taken from `leeConLaser` and not from the stored `lectorCodigo`, so the selector and the text
  // below it both follow that answer.
  const lectorCodigo = leeConLaser() ? 'pda' : 'camara'
  const [leido, setLeido] = useState('')
  const [articulo, setArticulo] = useState('')
  const mostrar = async (codigo: string) => {
    // Nothing is set before the search ends: until then, and also if it fails, the earlier code
    // stays on screen with its own article.
    const hallado = await articuloDe(codigo)
    setLeido(codigo)
    setArticulo(hallado)
  }
  const probar = async () => {
    const codigo = await escanearCodigo('Probar lectura')
    // Without a code there is nothing to show, and the last result stays.
    if (codigo) await mostrar(codigo)
  }
  useAtajos(10, [], { alEscanear: mostrar })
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
              { valor: 'camara', etiqueta: 'Cámara celular', icono: 'photo_camera' },
              {
                valor: 'pda',
                etiqueta: 'Scanner PDA (láser)',
                icono: 'barcode_reader',
                deshabilitada: !puedeTenerLaser(),
              },
            ]}
            alCambiar={metodo => preferencias.cambiar({ lectorCodigo: metodo })}
          />
          {DETALLES[lectorCodigo]}
          {!puedeTenerLaser() && ' El láser: solo disponible en terminales Android.'}
          <Interruptor
            etiqueta="Vibración al escanear"
            detalle="El celular vibra con cada código que lee"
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
          {camaras.puedeLeer && (
            <Boton icono="qr_code_scanner" etiqueta="Probar lectura" alPresionar={probar} />
          )}
          {!leido && 'Con pistola solo lee un código: aquí aparece qué artículo es y cuánto cuesta.'}
          {leido && (
            <>
              <FilaCopiable etiqueta="Artículo" valor={articulo} />
              <FilaCopiable etiqueta="Texto leído" valor={leido} />
              <FilaCopiable etiqueta="Interpretación" valor={explicar(leido)} />
            </>
          )}
        </Seccion>
      }
    />
  )
})
