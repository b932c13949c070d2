import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import type { ResultadoRevisionPrecarga } from '#business/supplier/recepcion'
import {
  ingresoDePedido,
  precargarIngreso,
  retomarPrecarga,
  SelectorProveedor,
} from '#features/suppliers/puertas'
import { ofrecerEnvases } from '#features/warehouse/puertas'
import { abrirRuta, reemplazarRuta } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { ANCHO_PAGINA, usePantallaAncha } from '#ui/pantalla'
import { formatearDinero } from '#ui/text/formato'
import { AgregarLinea } from './AgregarLinea'
import { ControladorIngreso, proveedoresDisponibles, totalesCaptura } from './ControladorIngreso'
import { LineasIngreso } from './LineasIngreso'

const Botones = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: 8 })
const Par = styled('div')({ display: 'grid', gridTemplateColumns: '1fr 1fr', gap: 10 })
/** However long the invoice, its next line is typed where the last one was. */
const ALaMano = styled('div')({
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { position: 'sticky', top: 0, zIndex: 2 },
})
const Resumen = styled('p')({ margin: 0, fontSize: 15, fontVariantNumeric: 'tabular-nums' })

const ORIGENES = [
  { origen: 'camara', etiqueta: 'Cámara', icono: 'photo_camera_outlined' },
  { origen: 'galeria', etiqueta: 'Galería', icono: 'photo_library_outlined' },
  { origen: 'archivo', etiqueta: 'Archivo (PDF/XML/imagen)', icono: 'attach_file' },
] as const

async function aplicar(
  ingreso: ControladorIngreso,
  leido: ResultadoRevisionPrecarga | undefined,
  titulo: string,
) {
  if (!leido) return
  const sinPapel = ingreso.sinPapel(leido) ?? []
  const lineas = ingreso.aplicar(leido)
  if (lineas > 0) avisarHecho(`${lineas} línea(s) agregadas. Revisa y pulsa «Guardar ingreso».`, titulo)
  const quitar =
    sinPapel.length > 0 &&
    (await confirmar(
      'Faltan en el documento',
      `${sinPapel.length} artículo(s) del pedido no vienen en el documento. Si no llegaron, quítalos: siguen pendientes en el pedido.`,
      { confirmar: 'Quitarlos', cancelar: 'Sí llegaron' },
    ))
  if (quitar) for (const { clave } of sinPapel) ingreso.quitar(clave)

  const escritas = ingreso.escritasAparte(leido)
  const repetidas =
    escritas.length > 0 &&
    (await confirmar(
      'Ya estaban en la lista',
      `${escritas.length} artículo(s) del documento ya los habías agregado. Si es la misma entrega, quita los tuyos para que no entren dos veces.`,
      { confirmar: 'Quitar los míos', cancelar: 'Llegaron aparte' },
    ))
  if (repetidas) for (const { clave } of escritas) ingreso.quitar(clave)
}

/** An order that has arrived, or a paper that was left half read. */
async function empezar(ingreso: ControladorIngreso, pedido?: string, proveedor?: string) {
  const listas = [buscar('ListaArticulos').carga, buscar('ListaProveedores').carga]
  await Promise.all([...listas, ingreso.f.revision])
  if (ingreso.f.tocado) return
  if (pedido) return aplicar(ingreso, await ingresoDePedido(pedido, proveedor), 'Pedido')
  await aplicar(ingreso, await retomarPrecarga(), 'Precarga aplicada')
}

/** The ticket or invoice that came with the goods. */
const Papeles = observer(({ ingreso }: { ingreso: ControladorIngreso }) => {
  const { vinculo } = ingreso.f.datos
  return (
    <Seccion titulo="Precargar desde foto o archivo" icono="document_scanner_outlined">
      <small>
        Ticket, factura PDF, XML o captura (hasta 6 fotos o páginas). Revisas y corriges antes de aplicar.
      </small>
      <Botones>
        {ORIGENES.map(({ origen, ...boton }) => (
          <Boton
            key={origen}
            variante="contorno"
            {...boton}
            alPresionar={async () =>
              aplicar(ingreso, await precargarIngreso(origen, vinculo), 'Precarga aplicada')
            }
          />
        ))}
      </Botones>
      {vinculo && vinculo.alias.length > 0 && (
        <Botones>
          <span>
            {[
              'Ligado a la precarga',
              vinculo.folioProveedor && `folio ${vinculo.folioProveedor}`,
              vinculo.uuidCfdi && 'con folio fiscal',
            ]
              .filter(Boolean)
              .join(' · ')}
          </span>
          <Boton
            variante="texto"
            icono="link_off"
            etiqueta="Quitar vínculo"
            alPresionar={ingreso.quitarPapel}
          />
        </Botones>
      )}
    </Seccion>
  )
})

/** Goods have arrived: from whom, what, how many and what they cost. */
export default observer(function PantallaIngreso() {
  const { pedido, proveedor } = useRuta().consulta
  const ingreso = useControlador('ControladorIngreso', () => new ControladorIngreso())
  const { f } = ingreso
  const { marco, guardar, salir } = useFormulario(f, {
    etiqueta: 'Guardar ingreso',
    titulo: 'Ingresar mercancía',
    alGuardar: ({ idUuid, idProveedor }) => {
      avisarHecho('Ingreso guardado correctamente', 'Ingreso')
      void ofrecerEnvases({ idProveedor: buscar('ListaProveedores').porUuid(idProveedor)?.idProveedor })
      void reemplazarRuta('/detalle-ingreso-mercancia', { consulta: { id: idUuid } })
    },
  })
  useEffect(() => void empezar(ingreso, pedido, proveedor), [ingreso, pedido, proveedor])
  const { datos } = f
  const { totalPiezas, subtotal, totalCosto } = totalesCaptura(datos)
  // Whoever holds the paper and a phone begins with its picture.
  const alPrincipio = !usePantallaAncha()
  const papeles = <Papeles ingreso={ingreso} />
  return (
    <PaginaColumnas
      titulo="Ingresar mercancía"
      icono="move_to_inbox_outlined"
      marco={marco}
      peso1={2}
      peso2={3}
      acciones={[
        {
          icono: 'history',
          etiqueta: 'Historial',
          alPresionar: () => abrirRuta('/historial-ingresos-mercancia'),
        },
      ]}
      columna1={
        <>
          {alPrincipio && papeles}
          <Seccion titulo="Datos del ingreso" icono="receipt_long_outlined">
            {proveedoresDisponibles() && (
              <>
                <MarcoDeCampo de={f} campo="proveedor">
                  {campo => <SelectorProveedor {...campo} alCambiar={ingreso.elegirProveedor} />}
                </MarcoDeCampo>
                <Interruptor
                  etiqueta="Compra a crédito"
                  detalle="Al guardar, el total se suma a la deuda con el proveedor."
                  valor={datos.aCredito}
                  deshabilitado={!datos.proveedor}
                  alCambiar={valor => f.cambiar('aCredito', valor)}
                />
              </>
            )}
            <Par>
              <Campo de={f} campo="referencia" etiqueta="Referencia" pista="Ref. (opcional)" />
              <CampoFecha
                etiqueta="Fecha"
                valor={datos.fecha}
                hasta={new Date()}
                alCambiar={fecha => f.cambiar('fecha', fecha)}
              />
            </Par>
            <Campo de={f} campo="observaciones" etiqueta="Observaciones" pista="Observaciones (opcional)" />
          </Seccion>
          {!alPrincipio && papeles}
        </>
      }
      columna2={
        <>
          <ALaMano>
            <Seccion
              titulo="Agregar línea"
              icono="add_box_outlined"
              subtitulo="Busca el artículo, define cantidad y costo unitario."
            >
              <AgregarLinea ingreso={ingreso} />
            </Seccion>
          </ALaMano>
          <MarcoDeCampo de={f} campo="lineas">
            {({ error }) => (
              <Seccion titulo="Líneas del ingreso" icono="list_alt_outlined">
                <Resumen>
                  Resumen: <b>{totalPiezas}</b> piezas |{' '}
                  {!ingreso.conIva && totalCosto !== subtotal && (
                    <>
                      Subtotal: {formatearDinero(subtotal)} | IVA: {formatearDinero(totalCosto - subtotal)} |{' '}
                    </>
                  )}
                  Total costo: <b>{formatearDinero(totalCosto)}</b> con IVA
                </Resumen>
                {datos.lineas.length ? (
                  <LineasIngreso ingreso={ingreso} />
                ) : (
                  <p style={{ margin: 0 }}>{error ?? 'Aún no hay líneas agregadas'}</p>
                )}
              </Seccion>
            )}
          </MarcoDeCampo>
        </>
      }
      barra={
        <BarraGuardar
          guardar={guardar}
          salir={salir}
          etiqueta="Guardar ingreso"
          total={totalCosto > 0 && formatearDinero(totalCosto)}
        />
      }
    />
  )
})
