import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { abrirWhatsApp } from '#features/notifications/puertas'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { copiarCampo } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion, ingresarTexto } from '#ui/dialogs/dialogos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Boton } from '#ui/fields/Boton'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { FilaLista } from '#ui/lists/FilaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { useRegistro } from '#ui/pages/useRegistro'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { crearCargoAuto } from '../charges/dialogoCargoAuto'
import { CapturaRenglon } from './CapturaRenglon'
import { CintaCliente, RESUMEN, type Subgrupo, textoCinta, textoRenglon } from './CintaCliente'
import { type CargoCapturado, fecharCaptura, leerCargo } from './leerCargo'
import { agregarRenglon, corregirRenglon, quitarRenglon, type RenglonCinta } from './renglones'

const TITULO = { titulo: 'Cinta', icono: 'receipt_long_outlined' }

const Area = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 12,
  alignContent: 'start',
  maxWidth: 760,
  width: '100%',
  margin: '0 auto',
  padding: '8px 10px 12px',
  '& .grupos': { display: 'flex', flexWrap: 'wrap', gap: 8 },
  '& .total': { display: 'flex', alignItems: 'baseline', justifyContent: 'space-between', gap: 12 },
  '& .total output': { fontSize: 30, fontWeight: 800, fontVariantNumeric: 'tabular-nums' },
  '& .captura': {
    position: 'sticky',
    bottom: 0,
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr) auto',
    alignItems: 'start',
    gap: 8,
    padding: '10px 0',
    background: palette.background.default,
  },
  '& .captura .MuiButton-root': { marginTop: 20 },
}))

const COMO_PAGO = [
  { valor: 'EFECTIVO', etiqueta: 'Efectivo', icono: 'payments_outlined' },
  { valor: 'TRANSFERENCIA', etiqueta: 'Transferencia', icono: 'account_balance_outlined' },
  { valor: 'TARJETA', etiqueta: 'Tarjeta', icono: 'credit_card' },
  { valor: '', etiqueta: 'Sin dinero', detalle: 'Un descuento o una corrección', icono: 'money_off' },
]

const permisoSinDinero = (cliente: Cliente, monto: number) =>
  pedirPermiso('acc.ventas.ajustar_saldo', {
    titulo: 'Quitar deuda sin dinero',
    lineas: [nombreVisible(cliente), formatearDinero(Math.abs(monto))],
  })

/** Writes what was typed, or says why not; false when the user thought better of it. */
async function anotar(
  cinta: CintaCliente,
  cliente: Cliente,
  { texto, monto }: CargoCapturado,
  id: string,
): Promise<boolean | string> {
  const renglon = { ...leerCargo(fecharCaptura(texto, new Date())), grupo: cinta.destino, id }
  if (monto > 0) {
    await agregarRenglon(cliente, renglon)
    return true
  }
  if (-monto > cinta.total + 0.005)
    return `Sólo debe ${formatearDinero(Math.max(0, cinta.total))}. Lo que deja de más se guarda en «Saldo a favor».`
  if (-monto > cinta.sinNota + 0.005)
    return `Fuera de sus notas sólo debe ${formatearDinero(Math.max(0, cinta.sinNota))}. Las notas se pagan en «Abonar notas».`
  const metodoPago = await elegirOpcion(`¿Cómo pagó ${formatearDinero(-monto)}?`, COMO_PAGO)
  if (metodoPago === undefined) return false
  const permiso = metodoPago ? undefined : await permisoSinDinero(cliente, monto)
  if (!metodoPago && !permiso) return false
  await agregarRenglon(cliente, { ...renglon, metodoPago }, permiso)
  return true
}

/** A larger charge needs nobody's consent. */
async function corregir(cliente: Cliente, renglon: RenglonCinta, cargo: CargoCapturado): Promise<boolean> {
  const permiso =
    cargo.monto < renglon.monto ? await permisoSinDinero(cliente, renglon.monto - cargo.monto) : 'no baja'
  if (!permiso) return false
  await corregirRenglon(renglon, cargo, permiso)
  return true
}

async function quitar(cliente: Cliente, renglon: RenglonCinta): Promise<void> {
  const importe = formatearDinero(Math.abs(renglon.monto))
  const pago = renglon.metodoPago !== ''
  const acepta = await confirmar(
    'Quitar renglón',
    pago
      ? `${importe} se volverán a deber. Devuélvele su dinero.`
      : `«${textoRenglon(renglon)}» de ${importe} dejará de contar.`,
    { confirmar: 'Quitar', destructiva: true },
  )
  if (!acepta) return
  const permiso = pago
    ? await pedirPermiso('acc.ventas.eliminar_abono', {
        titulo: 'Eliminar abono',
        lineas: [nombreVisible(cliente), importe],
      })
    : await permisoSinDinero(cliente, renglon.monto)
  if (permiso) await quitarRenglon(renglon, permiso)
}

interface PropsCaptura {
  cinta: CintaCliente
  cliente: Cliente
  /** The line that is being put right. */
  editado: RenglonCinta | undefined
  terminar: () => void
}

const Captura = observer(({ cinta, cliente, editado, terminar }: PropsCaptura) => (
  <div className="captura">
    {editado ? (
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
    ) : (
      <CapturaRenglon
        etiqueta={`Nuevo renglón en «${cinta.destino}»`}
        pista="200 recarga · 6*300 archivos · -50 abono"
        boton="Anotar"
        anotar={(cargo, id) => anotar(cinta, cliente, cargo, id)}
      />
    )}
    {editado && <Boton variante="texto" etiqueta="Dejarlo como estaba" alPresionar={terminar} />}
  </div>
))

interface PropsRenglones {
  cliente: Cliente
  subgrupo: Subgrupo
  editado?: RenglonCinta
  alEditar: (renglon: RenglonCinta) => void
}

const Renglones = ({ cliente, subgrupo, editado, alEditar }: PropsRenglones) => (
  <Seccion
    titulo={subgrupo.nombre}
    subtitulo={`Subtotal ${formatearDinero(subgrupo.total)}`}
    accesorio={
      <Boton
        variante="texto"
        icono="event_repeat_outlined"
        etiqueta="Cargo automático"
        alPresionar={() => crearCargoAuto(cliente, subgrupo.nombre)}
      />
    }
  >
    {subgrupo.renglones.length === 0 && <span>Escribe abajo un renglón, como «200 recarga»</span>}
    <div>
      {subgrupo.renglones.map(renglon => (
        <FilaLista
          key={renglon.id}
          completa
          elegida={renglon.id === editado?.id}
          titulo={textoRenglon(renglon)}
          datos={[
            fechaCorta(renglon.fecha),
            renglon.automatico && 'Cargo automático',
            renglon.metodoPago && `Pagó con ${renglon.metodoPago.toLowerCase()}`,
          ]}
          cifra={formatearDinero(renglon.monto)}
          tono={renglon.monto < 0 ? 'exito' : 'normal'}
          final={
            !renglon.enSaldo && (
              <MenuMasOpciones
                etiqueta={`Más de ${textoRenglon(renglon)}`}
                opciones={[
                  ...(renglon.monto > 0
                    ? [{ icono: 'edit_outlined', etiqueta: 'Corregir', alPresionar: () => alEditar(renglon) }]
                    : []),
                  {
                    icono: 'delete_outline',
                    etiqueta: 'Quitar',
                    alPresionar: () => quitar(cliente, renglon),
                  },
                ]}
              />
            )
          }
        />
      ))}
    </div>
  </Seccion>
)

/** Notes are paid on their own page; what there was before the books began is no line of anybody's. */
const FueraDeCinta = observer(({ cinta }: { cinta: CintaCliente }) =>
  cinta.notas.length || Math.abs(cinta.anterior) > 0.009 ? (
    <Seccion titulo="Notas de venta">
      <div>
        {cinta.notas.map(nota => (
          <FilaLista
            key={nota.idUuid}
            completa
            titulo={`Venta ${nota.folio}`}
            datos={[fechaCorta(nota.fechaDocumento), nota.descripcion]}
            cifra={formatearDinero(nota.saldoPendiente)}
            final={
              <Boton
                variante="texto"
                etiqueta="Abonar"
                alPresionar={() => abrirRegistro('/abonos-venta', nota)}
              />
            }
          />
        ))}
        {Math.abs(cinta.anterior) > 0.009 && (
          <FilaLista completa titulo="Saldo anterior" cifra={formatearDinero(cinta.anterior)} />
        )}
      </div>
    </Seccion>
  ) : null,
)

async function nuevoSubgrupo(cinta: CintaCliente): Promise<void> {
  const nombre = await ingresarTexto({
    titulo: 'Nuevo subgrupo',
    pista: 'Recargas, Renta, Préstamos…',
    validar: cinta.fallaDeNombre,
  })
  if (nombre) cinta.abrirSubgrupo(nombre)
}

const Cinta = observer(({ cliente, grupo }: { cliente: Cliente; grupo?: string }) => {
  const cinta = useControlador('CintaCliente', () => new CintaCliente(cliente.idUuid, grupo))
  const [editado, setEditado] = useState<RenglonCinta>()
  const { subgrupos, subgrupo, total } = cinta
  const vistos = subgrupo ? [subgrupo] : subgrupos
  return (
    <>
      <EncabezadoPagina
        {...TITULO}
        titulo={`Cinta de ${nombreVisible(cliente)}`}
        acciones={[
          {
            icono: 'payments_outlined',
            etiqueta: 'Abonar notas',
            habilitado: cinta.notas.length > 0,
            alPresionar: () => abrirRegistro('/cobranza/abonar', cliente),
          },
          {
            icono: 'chat_outlined',
            etiqueta: 'Compartir por WhatsApp',
            alPresionar: () => abrirWhatsApp(cliente.telefonoCliente, textoCinta(cinta)),
          },
          {
            icono: 'content_copy',
            etiqueta: 'Copiar texto',
            alPresionar: () => copiarCampo('Cinta', textoCinta(cinta)),
          },
        ]}
      />
      <CuerpoPagina marcoAncho={false}>
        <Area>
          <div className="total">
            <span>{total < -0.009 ? 'A su favor' : 'Total cliente'}</span>
            <output>{formatearDinero(Math.abs(total))}</output>
          </div>
          <div className="grupos" role="toolbar" aria-label="Subgrupos">
            {[RESUMEN, ...subgrupos.map(({ nombre }) => nombre)].map(nombre => (
              <FichaFiltro
                key={nombre}
                etiqueta={nombre}
                activo={nombre === (subgrupo?.nombre ?? RESUMEN)}
                alCambiar={() => cinta.elegir(nombre)}
              />
            ))}
            <FichaFiltro
              etiqueta="Subgrupo"
              icono="add"
              activo={false}
              alCambiar={() => nuevoSubgrupo(cinta)}
            />
          </div>
          {vistos.map(uno => (
            <Renglones
              key={uno.nombre}
              cliente={cliente}
              subgrupo={uno}
              editado={editado}
              alEditar={setEditado}
            />
          ))}
          {!subgrupo && <FueraDeCinta cinta={cinta} />}
          <Captura cinta={cinta} cliente={cliente} editado={editado} terminar={() => setEditado(undefined)} />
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
