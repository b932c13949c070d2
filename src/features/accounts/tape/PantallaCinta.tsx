import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type MouseEvent, type ReactNode, useState } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { estadoCuentaCliente } from '#features/customers/puertas'
import { facturarDocumento, seFactura, sePuedeFacturar } from '#features/invoicing/puertas'
import { mostrarDetalleDocumento } from '#features/sales/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, ingresarTexto } from '#ui/dialogs/dialogos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { FilaDeslizable } from '#ui/lists/FilaDeslizable'
import { FilaLista } from '#ui/lists/FilaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { useRegistro } from '#ui/pages/useRegistro'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { useReordenar } from '#ui/useReordenar'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { AgendaCargos } from '../charges/AgendaCargos'
import { crearCargoAuto } from '../charges/dialogoCargoAuto'
import { obtenerCargosAuto } from '../charges/ListaCargosAuto'
import { mismoNombre } from '../ListaSubgrupos'
import { comprobanteDeCinta } from '../pagarCinta'
import { useUltimos } from '../useUltimos'
import {
  abonarSubgrupo,
  anotar,
  anotarArticulo,
  corregir,
  desligar,
  ligar,
  permisoSinDinero,
  quitar,
} from './accionesRenglon'
import { articuloDe } from './articuloDeRenglon'
import { CapturaRenglon } from './CapturaRenglon'
import { CargosDeSubgrupo, CargosEnPausa, PagosProximos, useAgenda } from './CargosDeCinta'
import {
  CintaCliente,
  etiquetaNota,
  lineasNota,
  RESUMEN,
  type Subgrupo,
  textoRenglon,
  tituloRenglon,
} from './CintaCliente'
import { candadoDe, textoCandado } from './candado'
import { copiarImagen, copiarTexto, enviarPorWhatsApp, limpiarPagados } from './compartirCinta'
import {
  abrirFacturaCinta,
  elegirFacturaCinta,
  facturasDeCinta,
  opcionesCandado,
} from './dialogoFacturaCinta'
import { abrirFusion } from './dialogoFusion'
import { esFacturable } from './facturarCinta'
import { hallarProductos, ProductosDeCinta } from './ProductosDeCinta'
import { abonoDeRenglon, llevaIva, type RenglonCinta } from './renglones'
import { cambiarIva, eliminarSubgrupo, moverRenglon, renombrarSubgrupo, seFusiona } from './subgrupos'

const MenuFlotante = vistaPerezosa(async () => (await import('#ui/dialogs/MenuFlotante')).MenuFlotante)

const TITULO = { titulo: 'Cinta', icono: 'receipt_long_outlined' }

const Area = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr)',
  gap: 12,
  alignContent: 'start',
  maxWidth: 760,
  width: '100%',
  margin: '0 auto',
  padding: '8px 10px 12px',
  '& .grupos': { display: 'flex', flexWrap: 'wrap', gap: 8 },
  // Dozens of notes would push the lines off a phone.
  '@media (max-width: 599.95px)': {
    '& .grupos': {
      flexWrap: 'nowrap',
      overflowX: 'auto',
      scrollbarWidth: 'none',
      margin: '0 -10px',
      padding: '2px 10px',
    },
  },
  // What he owes stays in view, however long the tape.
  '& .total': {
    position: 'sticky',
    top: 0,
    zIndex: 1,
    display: 'flex',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: 12,
    background: palette.background.default,
  },
  '& .total output': { fontSize: 30, fontWeight: 800, fontVariantNumeric: 'tabular-nums' },
  '& .captura': {
    position: 'sticky',
    bottom: 0,
    zIndex: 1,
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr) auto',
    alignItems: 'start',
    gap: 8,
    padding: '10px 0',
    background: palette.background.default,
  },
  '& .captura > .MuiButton-root': { marginTop: 20 },
  '& .captura > .modo': { gridColumn: '1 / -1', display: 'flex', flexWrap: 'wrap', gap: 8 },
  '& ol': { margin: 0, padding: 0, listStyle: 'none' },
  // Above the field, and below the total.
  '& li': { position: 'relative', scrollMargin: '60px 0 190px' },
  '& li[data-lugar]': { userSelect: 'none' },
  // What lies under it is where it goes.
  '& li[data-en-mano]': { zIndex: 2, opacity: 0.9, pointerEvents: 'none' },
  '& li[data-destino]': { boxShadow: `inset 0 2px 0 ${palette.marca.acento}` },
}))

interface PropsCaptura {
  cinta: CintaCliente
  cliente: Cliente
  /** The line that is being put right. */
  editado: RenglonCinta | undefined
  terminar: () => void
}

const Captura = observer(({ cinta, cliente, editado, terminar }: PropsCaptura) => {
  const [producto, setProducto] = useState(false)
  if (editado)
    return (
      <div className="captura">
        <CapturaRenglon
          key={editado.id}
          etiqueta="Corregir renglón"
          pista="200 recarga"
          boton="Corregir"
          inicial={editado.captura}
          anotar={async cargo => {
            if (cargo.monto < 0) return 'Un cargo no puede volverse abono: captura el abono aparte'
            const hecho = await corregir(cliente, editado, cargo)
            if (hecho) terminar()
            return hecho
          }}
        />
        <Boton variante="texto" etiqueta="Dejarlo como estaba" alPresionar={terminar} />
      </div>
    )
  const articulo = (texto: string, cual = hallarProductos(texto)[0]) =>
    cual && ((id: string) => anotarArticulo(cinta, cliente, cual, texto, id))
  return (
    <div className="captura">
      <div className="modo">
        <FichaFiltro
          icono="inventory_2_outlined"
          etiqueta="Producto"
          activo={producto}
          alCambiar={setProducto}
        />
      </div>
      <CapturaRenglon
        etiqueta={`Nuevo renglón en «${cinta.destino}»`}
        pista={producto ? '6* nombre… o SKU' : '200 recarga · 6*300 archivos · -50 abono'}
        ayuda={cinta.destinoConIva && !producto ? 'Se le suma el IVA' : undefined}
        boton="Anotar"
        anotar={(cargo, id) => anotar(cinta, cliente, cargo, id)}
        alEnviar={producto ? articulo : undefined}
        sugerencias={
          producto
            ? (texto, elegir) => (
                <ProductosDeCinta texto={texto} alElegir={cual => elegir(articulo(texto, cual)!)} />
              )
            : undefined
        }
      />
    </div>
  )
})

/** A tap puts it right. */
const seCorrige = (renglon: RenglonCinta) => llevaCuentas() && llevaIva(renglon) && !candadoDe(renglon)

interface PropsRenglon {
  cliente: Cliente
  renglon: RenglonCinta
  elegida: boolean
  alEditar: () => void
}

const Renglon = observer(({ cliente, renglon, elegida, alEditar }: PropsRenglon) => {
  const { monto, iva, metodoPago, cargoAuto, guardado, enSaldo, articulo } = renglon
  const suyo = articuloDe(renglon)
  const candado = candadoDe(renglon)
  const puede = llevaCuentas()
  const comprobante = {
    icono: 'receipt_long_outlined',
    etiqueta: 'Comprobante',
    alPresionar: () => comprobanteDeCinta(cliente, abonoDeRenglon(renglon)),
  }
  const propias: AccionEncabezado[] = [
    ...(llevaIva(renglon) ? [{ icono: 'edit_outlined', etiqueta: 'Corregir', alPresionar: alEditar }] : []),
    ...(monto > 0 && !renglon.deNota
      ? [
          {
            icono: 'inventory_2_outlined',
            etiqueta: articulo ? 'Cambiar producto' : 'Ligar producto',
            alPresionar: () => ligar(renglon),
          },
        ]
      : []),
    ...(articulo
      ? [{ icono: 'link_off', etiqueta: 'Desligar producto', alPresionar: () => desligar(renglon) }]
      : []),
    ...(metodoPago ? [comprobante] : []),
    { icono: 'delete_outline', etiqueta: 'Quitar', alPresionar: () => quitar(cliente, renglon) },
  ]
  const opciones = candado ? opcionesCandado(candado) : puede ? propias : metodoPago ? [comprobante] : []
  const fila = (
    <FilaLista
      completa
      elegida={elegida}
      titulo={tituloRenglon(renglon)}
      datos={[
        fechaCorta(renglon.fecha),
        cargoAuto && 'Cargo automático',
        metodoPago && `Pagó con ${metodoPago.toLowerCase()}`,
        suyo && `${suyo.nombre}: −${formatearCantidad(articulo!.piezas)} en inventario`,
        guardado && 'Pagado y archivado',
        candado && textoCandado(candado),
      ]}
      cifra={formatearDinero(monto - iva)}
      tono={monto < 0 ? 'exito' : 'normal'}
      final={
        !enSaldo && (
          <span data-quieto>
            <MenuMasOpciones etiqueta={`Más de ${textoRenglon(renglon)}`} opciones={opciones} />
          </span>
        )
      }
    />
  )
  const borrar = { icono: 'delete_outline', color: '#C62828', alDeslizar: () => quitar(cliente, renglon) }
  return enSaldo || candado || !puede ? fila : <FilaDeslizable izquierda={borrar}>{fila}</FilaDeslizable>
})

async function alternarIva(cliente: Cliente, subgrupo: Subgrupo, con: boolean): Promise<void> {
  const { nombre, iva, renglones } = subgrupo
  if (renglones.some(candadoDe))
    return mostrarAviso('Cinta', 'El subgrupo tiene renglones facturados; el IVA no se puede cambiar')
  const permiso = con || !iva ? 'sube' : await permisoSinDinero(cliente, iva)
  if (permiso) await cambiarIva(cliente, nombre, con, permiso)
}

interface PropsRenglones {
  cinta: CintaCliente
  cliente: Cliente
  subgrupo: Subgrupo
  agenda: AgendaCargos
  /** It is looked at by itself: its lines change places, and its VAT can be switched. */
  solo: boolean
  editado?: RenglonCinta
  alEditar: (renglon: RenglonCinta) => void
  menu: ReactNode
}

const Renglones = observer((props: PropsRenglones) => {
  const { cinta, cliente, subgrupo, agenda, solo, editado, alEditar, menu } = props
  const { nombre, renglones, total, iva, conIva } = subgrupo
  const { vistos, antes, masAntiguos } = useUltimos(renglones, 'al final')
  const seOrdena = solo && llevaCuentas()
  const reordenar = useReordenar<HTMLOListElement>(
    (desde, hasta) => void moverRenglon(cliente, renglones, antes + desde, antes + hasta),
  )
  return (
    <Seccion
      titulo={nombre}
      icono="folder_outlined"
      subtitulo={
        conIva
          ? `Subtotal ${formatearDinero(total - iva)} · IVA 16% ${formatearDinero(iva)} · Total ${formatearDinero(total)}`
          : `Subtotal ${formatearDinero(total)}`
      }
      accesorio={menu}
    >
      {solo && <CargosDeSubgrupo uuid={cliente.idUuid} grupo={nombre} agenda={agenda} />}
      {renglones.length === 0 && <span>Escribe abajo un renglón, como «200 recarga»</span>}
      {masAntiguos}
      <ol {...(seOrdena ? reordenar : {})}>
        {vistos.map((renglon, lugar) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: its menu has the same
          <li
            key={renglon.id}
            ref={fila => void (fila && cinta.mostrarNuevo(renglon, fila))}
            data-lugar={seOrdena ? lugar : undefined}
            onClick={({ target, currentTarget }) => {
              // A menu that belongs to the line stands elsewhere on the page.
              const enFila = currentTarget.contains(target as Node) && !(target as Element).closest('button')
              if (enFila && seCorrige(renglon)) alEditar(renglon)
            }}
          >
            <Renglon
              cliente={cliente}
              renglon={renglon}
              elegida={renglon.id === editado?.id}
              alEditar={() => alEditar(renglon)}
            />
          </li>
        ))}
      </ol>
      {seOrdena && (
        <Interruptor
          etiqueta="Agregar IVA 16%"
          detalle="A lo que se escribe; los productos ya lo traen en su precio"
          valor={conIva}
          alCambiar={con => alternarIva(cliente, subgrupo, con)}
        />
      )}
    </Seccion>
  )
})

/** A note with its articles and payments. It is paid on its own page. */
const Nota = observer(({ cinta }: { cinta: CintaCliente }) => {
  const { nota, detalle } = cinta
  if (!nota) return null
  return (
    <Seccion
      titulo={`Venta #${nota.folio}`}
      icono="receipt_long_outlined"
      subtitulo={[fechaCorta(nota.fechaDocumento), nota.descripcion].filter(Boolean).join(' · ')}
    >
      <div>
        {(detalle ? lineasNota(detalle) : []).map(({ monto = 0, texto }, i) => (
          <FilaLista
            // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same
            key={i}
            completa
            titulo={texto}
            cifra={formatearDinero(monto)}
            tono={monto < 0 ? 'exito' : 'normal'}
          />
        ))}
        <FilaLista completa titulo="Saldo" cifra={formatearDinero(nota.saldoPendiente)} />
      </div>
      <div style={{ display: 'flex', gap: 8 }}>
        {llevaCuentas() && (
          <Boton etiqueta="Abonar" alPresionar={() => abrirRegistro('/abonos-venta', nota)} />
        )}
        <Boton
          variante="texto"
          etiqueta="Ver o editar venta"
          alPresionar={() => mostrarDetalleDocumento(nota)}
        />
      </div>
    </Seccion>
  )
})

/** What is owed by part, what was paid beyond, and what it comes to. */
const ComoVaLaCuenta = observer(({ cinta }: { cinta: CintaCliente }) => {
  const { partes, total } = cinta
  const debe = partes.filter(parte => parte.total > 0)
  const { vistos, masAntiguos } = useUltimos(debe, 'al final')
  const aFavor = partes.filter(parte => parte.total < 0)
  const fila = (parte: { nombre: string; total: number }) => (
    <FilaLista
      key={parte.nombre}
      completa
      titulo={parte.nombre}
      cifra={formatearDinero(parte.total)}
      tono={parte.total < 0 ? 'exito' : 'normal'}
    />
  )
  if (!partes.length) return <span>Sin deudas registradas</span>
  return (
    <Seccion titulo="Cómo va la cuenta" icono="summarize_outlined">
      <div>
        {masAntiguos}
        {vistos.map(fila)}
        {debe.length > 0 &&
          aFavor.length > 0 &&
          fila({ nombre: 'Subtotal', total: debe.reduce((suma, parte) => suma + parte.total, 0) })}
        {aFavor.map(fila)}
        {fila({ nombre: 'Total', total })}
      </div>
    </Seccion>
  )
})

async function nuevoSubgrupo(cinta: CintaCliente): Promise<void> {
  const nombre = await ingresarTexto({
    titulo: 'Nuevo subgrupo',
    pista: 'Recargas, Renta, Préstamos…',
    maximo: 80,
    validar: cinta.fallaDeNombre,
  })
  if (nombre) await cinta.abrirSubgrupo(nombre)
}

async function renombrar(cinta: CintaCliente, cliente: Cliente, subgrupo: Subgrupo): Promise<void> {
  const otros = cinta.subgrupos.filter(uno => uno !== subgrupo)
  const nombre = await ingresarTexto({
    titulo: 'Renombrar subgrupo',
    inicial: subgrupo.nombre,
    maximo: 80,
    validar: texto =>
      cinta.fallaDeNombre(texto) ??
      (otros.some(uno => mismoNombre(uno.nombre, texto)) ? 'Ya hay uno: usa «Fusionar con…»' : undefined),
  })
  if (!nombre || nombre === subgrupo.nombre) return
  await renombrarSubgrupo(cliente, subgrupo, nombre)
  cinta.elegir(nombre)
}

async function eliminar(cinta: CintaCliente, cliente: Cliente, nombre: string): Promise<void> {
  const cargos = obtenerCargosAuto().todos.filter(
    uno => uno.cliente === cliente.idUuid && !uno.cancelado && !uno.pausado && mismoNombre(uno.grupo, nombre),
  ).length
  const conCargos = cargos
    ? `\n\nTiene ${cargos === 1 ? '1 cargo automático: quedará en pausa y podrás continuarlo' : `${cargos} cargos automáticos: quedarán en pausa y podrás continuarlos`} en otro subgrupo o terminarlo.`
    : ''
  const acepta = await confirmar('Eliminar subgrupo', `¿Eliminar el subgrupo «${nombre}»?${conCargos}`, {
    confirmar: 'Eliminar',
    destructiva: true,
  })
  if (!acepta) return
  await eliminarSubgrupo(cliente, nombre)
  cinta.elegir(RESUMEN)
  avisarHecho('Subgrupo eliminado')
}

/** What is done with a subgroup, or with a note, from its chip. */
function menuDe(cinta: CintaCliente, cliente: Cliente, nombre: string): AccionEncabezado[] {
  if (!llevaCuentas()) return []
  const nota = cinta.notas.find(una => etiquetaNota(una) === nombre)
  if (nota)
    return [
      {
        icono: 'payments_outlined',
        etiqueta: `Abonar ${formatearDinero(nota.saldoPendiente)}`,
        alPresionar: () => abrirRegistro('/abonos-venta', nota),
      },
      {
        icono: 'edit_outlined',
        etiqueta: 'Ver o editar venta',
        alPresionar: () => mostrarDetalleDocumento(nota),
      },
      ...(sePuedeFacturar(nota)
        ? [
            {
              icono: 'verified_user_outlined',
              etiqueta: 'Facturar venta',
              alPresionar: () => facturarDocumento(nota.idUuid),
            },
          ]
        : []),
      {
        icono: 'merge',
        etiqueta: seFusiona(nota) ? 'Fusionar con…' : 'Fusionar (tiene abonos o CFDI)',
        habilitado: seFusiona(nota),
        alPresionar: () => abrirFusion(cinta, cliente, nombre),
      },
    ]
  const subgrupo = cinta.subgrupos.find(uno => uno.nombre === nombre)
  if (!subgrupo) return []
  const vacio = subgrupo.renglones.length === 0
  return [
    ...(subgrupo.total > 0.009 && cinta.total > 0.009
      ? [
          {
            icono: 'payments_outlined',
            etiqueta: `Abonar ${formatearDinero(subgrupo.total)}`,
            alPresionar: () => abonarSubgrupo(cinta, cliente, subgrupo),
          },
        ]
      : []),
    ...(seFactura() && subgrupo.renglones.some(esFacturable)
      ? [
          {
            icono: 'verified_user_outlined',
            etiqueta: 'Facturar',
            alPresionar: () => abrirFacturaCinta(cliente, subgrupo),
          },
        ]
      : []),
    {
      icono: 'event_repeat_outlined',
      etiqueta: 'Cargo automático…',
      alPresionar: () => crearCargoAuto(cliente, nombre),
    },
    {
      icono: 'edit_outlined',
      etiqueta: 'Editar nombre',
      alPresionar: () => renombrar(cinta, cliente, subgrupo),
    },
    { icono: 'merge', etiqueta: 'Fusionar con…', alPresionar: () => abrirFusion(cinta, cliente, nombre) },
    {
      icono: 'delete_outline',
      etiqueta: vacio ? 'Eliminar' : 'Eliminar (primero quita o mueve sus renglones)',
      habilitado: vacio,
      alPresionar: () => eliminar(cinta, cliente, nombre),
    },
  ]
}

/** More than that would push the lines out of sight; all of them are listed where they are paid. */
const MAXIMO_NOTAS = 12

/** Resumen, notes and subgroups. What else can be done with one opens by a long press or the right button. */
const Fichas = observer(({ cinta, cliente }: { cinta: CintaCliente; cliente: Cliente }) => {
  const [menu, setMenu] = useState<{ nombre: string; left: number; top: number }>()
  const { subgrupos, notas, subgrupo, nota } = cinta
  const actual = subgrupo?.nombre ?? (nota ? etiquetaNota(nota) : RESUMEN)
  const puede = llevaCuentas()
  const abrirMenu = (nombre: string) => (evento: MouseEvent) => {
    evento.preventDefault()
    const { left, bottom } = evento.currentTarget.getBoundingClientRect()
    setMenu({ nombre, left, top: bottom })
  }
  const ficha = (nombre: string, icono?: string) => (
    // biome-ignore lint/a11y/noStaticElementInteractions: the same menu stands beside the subgroup's name
    <span key={nombre} onContextMenu={puede && nombre !== RESUMEN ? abrirMenu(nombre) : undefined}>
      <FichaFiltro
        etiqueta={nombre}
        icono={icono}
        activo={nombre === actual}
        alCambiar={() => cinta.elegir(nombre)}
      />
    </span>
  )
  return (
    <div className="grupos" role="toolbar" aria-label="Subgrupos">
      {ficha(RESUMEN)}
      {subgrupos.map(({ nombre }) => ficha(nombre))}
      {puede && (
        <FichaFiltro etiqueta="Subgrupo" icono="add" activo={false} alCambiar={() => nuevoSubgrupo(cinta)} />
      )}
      {puede && subgrupos.length + notas.length > 1 && (
        <FichaFiltro
          etiqueta="Fusionar"
          icono="merge"
          activo={false}
          alCambiar={() => abrirFusion(cinta, cliente, actual === RESUMEN ? '' : actual)}
        />
      )}
      {notas
        .filter((una, i) => i < MAXIMO_NOTAS || una === nota)
        .map(una => ficha(etiquetaNota(una), 'receipt_long_outlined'))}
      {notas.length > MAXIMO_NOTAS && (
        <FichaFiltro
          etiqueta={`${(notas.length - MAXIMO_NOTAS).toLocaleString('es-MX')} notas más`}
          icono="search"
          activo={false}
          alCambiar={() => abrirRegistro('/cobranza/abonar', cliente)}
        />
      )}
      {menu && (
        <MenuFlotante
          lugar={menu}
          opciones={menuDe(cinta, cliente, menu.nombre)}
          cerrar={() => setMenu(undefined)}
        />
      )}
    </div>
  )
})

/** What stands on one subgroup is paid on the spot; what stands on several, or on notes, is chosen first. */
function cobrar(cinta: CintaCliente, cliente: Cliente): unknown {
  const [unico, otro] = cinta.subgrupos.filter(({ total }) => total > 0.009)
  return unico && !otro && !cinta.notas.length
    ? abonarSubgrupo(cinta, cliente, unico)
    : abrirRegistro('/cobranza/abonar', cliente)
}

const acciones = (cinta: CintaCliente, cliente: Cliente): AccionEncabezado[] => [
  {
    icono: 'payments_outlined',
    etiqueta: 'Abonar',
    habilitado: cinta.total > 0.009 && llevaCuentas(),
    alPresionar: () => cobrar(cinta, cliente),
  },
  {
    icono: 'chat_outlined',
    etiqueta: 'Compartir por WhatsApp',
    alPresionar: () => enviarPorWhatsApp(cinta),
  },
  { icono: 'content_copy', etiqueta: 'Copiar texto', enMenu: true, alPresionar: () => copiarTexto(cinta) },
  {
    icono: 'image_outlined',
    etiqueta: 'Copiar imagen',
    enMenu: true,
    alPresionar: () => copiarImagen(cinta),
  },
  {
    icono: 'event_repeat_outlined',
    etiqueta: 'Cargos automáticos',
    enMenu: true,
    alPresionar: () => abrirRuta('/cobranza/cargos-auto'),
  },
  {
    icono: 'picture_as_pdf_outlined',
    etiqueta: 'Historial PDF',
    enMenu: true,
    separadorAntes: true,
    alPresionar: () => estadoCuentaCliente(cliente),
  },
  ...(facturasDeCinta(cliente).length
    ? [
        {
          icono: 'verified_user_outlined',
          etiqueta: 'Facturas de la cinta',
          enMenu: true,
          alPresionar: () => elegirFacturaCinta(cliente),
        },
      ]
    : []),
  ...(cinta.saldados.size && llevaCuentas()
    ? [
        {
          icono: 'cleaning_services_outlined',
          etiqueta: 'Limpiar pagados (PDF)',
          enMenu: true,
          alPresionar: () => limpiarPagados(cinta),
        },
      ]
    : []),
  ...(cinta.hayGuardados
    ? [
        {
          icono: 'inventory_outlined',
          etiqueta: cinta.conGuardados ? 'Ocultar archivados' : 'Ver archivados',
          enMenu: true,
          alPresionar: () => cinta.verGuardados(!cinta.conGuardados),
        },
      ]
    : []),
]

const Cinta = observer(({ cliente, grupo }: { cliente: Cliente; grupo?: string }) => {
  const cinta = useControlador('CintaCliente', () => new CintaCliente(cliente.idUuid, grupo))
  const agenda = useAgenda(cliente.idUuid)
  const [editado, setEditado] = useState<RenglonCinta>()
  const { subgrupos, subgrupo, nota, total } = cinta
  const puede = llevaCuentas()
  const vistos = subgrupo ? [subgrupo] : nota ? [] : subgrupos.filter(({ renglones }) => renglones.length)
  return (
    <>
      <EncabezadoPagina
        {...TITULO}
        titulo={`Cinta de ${nombreVisible(cliente)}`}
        acciones={acciones(cinta, cliente)}
      />
      <CuerpoPagina marcoAncho={false}>
        <Area>
          {puede && <CargosEnPausa cinta={cinta} uuid={cliente.idUuid} />}
          <div className="total">
            <span>{total < -0.009 ? 'A su favor' : 'Total cliente'}</span>
            <output>{formatearDinero(Math.abs(total))}</output>
          </div>
          {puede && <PagosProximos uuid={cliente.idUuid} agenda={agenda} />}
          <Fichas cinta={cinta} cliente={cliente} />
          {vistos.map(uno => (
            <Renglones
              key={uno.nombre}
              cinta={cinta}
              cliente={cliente}
              subgrupo={uno}
              agenda={agenda}
              solo={uno === subgrupo}
              editado={editado}
              alEditar={setEditado}
              menu={
                <MenuMasOpciones
                  etiqueta={`Opciones de ${uno.nombre}`}
                  opciones={menuDe(cinta, cliente, uno.nombre)}
                />
              }
            />
          ))}
          <Nota cinta={cinta} />
          {!subgrupo && !nota && cinta.cargada && <ComoVaLaCuenta cinta={cinta} />}
          {!nota && puede && (
            <Captura
              cinta={cinta}
              cliente={cliente}
              editado={editado}
              terminar={() => setEditado(undefined)}
            />
          )}
        </Area>
      </CuerpoPagina>
    </>
  )
})

/** A customer's running account, typed as on an adding machine. */
export default observer(function PantallaCinta() {
  const cliente = useRegistro(buscar('ListaClientes'))
  const { grupo } = useRuta().consulta
  if (typeof cliente !== 'object')
    return <PaginaSinRegistro {...TITULO} estado={cliente} rutaAlterna="/cobranza" />
  return <Cinta key={cliente.idUuid} cliente={cliente} grupo={grupo} />
})
