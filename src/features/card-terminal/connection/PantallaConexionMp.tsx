/*
 * Draws the page where a shop links its payment account, enters keys by hand and looks after its
 * terminals. One controller feeds it all: the page creates it and hands it as `de` to each
 * section, which reads its state as a MobX observer and calls its actions. The switch for charging
 * and the fields for the keys write into the same form, which the bar at the foot saves. Until a
 * config has arrived the page shows a skeleton or, after a failure, the controller's message. A
 * session without an account gets another page, and the controller isn't created.
 */
import { observer } from 'mobx-react-lite'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { EnFila } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { useFormulario } from '#ui/forms/useFormulario'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { conectadoPorOAuth } from '../ConfigMercadoPago'
import { PaginaSinCuenta } from '../PaginaSinCuenta'
import { ControladorConfigMercadoPago } from './ControladorConfigMercadoPago'
import { TarjetaTerminal } from './TarjetaTerminal'

type Props = { de: ControladorConfigMercadoPago }

/** What keeps the shop from charging, until somebody sees to it. */
const Faltas = observer(({ de: { config, mensaje } }: Props) => {
  // With a config, each condition that doesn't hold leaves `false` in the array; without one, the
  // controller's message is the sole entry. The check in the `map` below drops `false` and an
  // empty message, so no empty box is drawn.
  const faltas = config
    ? [
        !config.cifradoDisponible &&
          'Falta la clave de cifrado en el servidor. No se pueden guardar las credenciales.',
        config.secretosIlegibles && 'Las credenciales guardadas no se pueden leer. Captúralas de nuevo.',
        config.requiereReconexion &&
          'Hay que reconectar Mercado Pago: la autorización expiró o fue revocada.',
      ]
    : [mensaje]
  // The sentence itself is the key, so no two entries may have the same wording.
  return faltas.map(
    falta =>
      falta && (
        <CajaAviso key={falta} tono="aviso">
          {falta}
        </CajaAviso>
      ),
  )
})

const Conexion = observer(({ de }: Props) => {
  // The actions are taken off the controller and handed to buttons bare, so they must work without
  // a `this` from the call.
  const { config, formulario, conectar, desconectar, cargar } = de
  // No config yet counts as not connected, so the button to connect is drawn and not the one to
  // disconnect.
  const conectada = config !== undefined && conectadoPorOAuth(config)
  // True just when the server has said so. Before its answer the button already reads 'Conectar
  // con Mercado Pago' but has nothing to run; once a config says that OAuth isn't available, the
  // label changes to tell why.
  const disponible = config?.oauthDisponible === true
  return (
    <Seccion
      titulo="Conexión con Mercado Pago"
      icono="link"
      subtitulo="Vincula tu cuenta para cobrar en Point Smart y crear links de pago."
    >
      {conectada ? (
        <>
          <CajaAviso tono="exito">
            Cuenta conectada
            <br />
            <small>Tiendora puede cobrar con tu terminal Point y crear links de pago.</small>
          </CajaAviso>
          <Boton etiqueta="Desconectar" icono="link_off" alPresionar={desconectar} />
        </>
      ) : (
        <EnFila>
          <Boton
            variante="tonal"
            icono="link"
            etiqueta={
              // Before the server has answered nobody knows.
              disponible || !config
                ? 'Conectar con Mercado Pago'
                : 'La conexión con Mercado Pago no está habilitada en el servidor'
            }
            alPresionar={disponible ? conectar : undefined}
          />
          <Boton etiqueta="Actualizar estado" icono="refresh" alPresionar={cargar} />
        </EnFila>
      )}
      <Interruptor
        etiqueta="Cobro Mercado Pago activo"
        detalle="Muestra terminal Point y link de pago al cobrar"
        valor={formulario.datos.activo}
        alCambiar={valor => formulario.cambiar('activo', valor)}
        deshabilitado={!config}
      />
    </Seccion>
  )
})

const Avanzada = observer(({ de }: Props) => {
  // Whether the section is open is kept in the controller too, so the controller can open it as
  // well as the user.
  const { formulario, direccionAvisos } = de
  return (
    <SeccionPlegable
      titulo="Configuración avanzada"
      subtitulo="Solo si necesitas ingresar credenciales manualmente."
      icono="tune"
      expandida={de.mostrarAvanzado}
      alAlternar={de.alternarAvanzado}
    >
      <Campo
        de={formulario}
        campo="accessToken"
        tipo="secreto"
        etiqueta="Clave de acceso de Mercado Pago"
        ayuda="Solo si no usas Conectar con Mercado Pago"
        // Of the old one only the end shows: a new one pasted behind that would be none.
        deNuevo
      />
      <Campo
        de={formulario}
        campo="webhookSecret"
        tipo="secreto"
        etiqueta="Clave secreta de avisos de pago"
        ayuda="Valida los avisos de pago que envía Mercado Pago"
        deNuevo
      />
      <FilaCopiable etiqueta="Dirección de avisos de pago" valor={direccionAvisos} lineas={3} />
      <Interruptor
        etiqueta="Credenciales de prueba"
        detalle="Solo informativo: usa la clave de prueba"
        valor={formulario.datos.modoPrueba}
        alCambiar={valor => formulario.cambiar('modoPrueba', valor)}
      />
    </SeccionPlegable>
  )
})

const Terminales = observer(({ de }: Props) => {
  // `mensaje` has two places: here once there is a config, and among the warnings at the top while
  // there is none. The two conditions exclude each other, so it isn't shown twice.
  const { config, terminales, mensaje, buscarTerminales } = de
  return (
    <Seccion
      titulo="Terminales Point"
      icono="point_of_sale"
      subtitulo="Dispositivos vinculados a tu cuenta."
      accesorio={
        <Boton
          icono="search"
          etiqueta="Buscar terminales"
          alPresionar={config?.configurado ? buscarTerminales : undefined}
        />
      }
    >
      {terminales.length === 0 && (
        <span>
          {config?.configurado
            ? 'Sin terminales. Enciende la tuya y pulsa "Buscar terminales".'
            : 'Aparecen aquí al conectar Mercado Pago.'}
        </span>
      )}
      <div>
        {terminales.map(terminal => (
          <TarjetaTerminal key={terminal.terminalId} terminal={terminal} de={de} />
        ))}
      </div>
      {config && mensaje && <span role="status">{mensaje}</span>}
    </Seccion>
  )
})

/** How the business charges cards: its account, its terminals, and whether the till offers them. */
const Conectada = observer(() => {
  // All sections get this one instance. With one of their own, a terminal search or a typed key in
  // one section would be unknown to the others.
  const de = useControlador('ConfigMercadoPago', () => new ControladorConfigMercadoPago())
  // The hook ties the form to the page: `marco` goes to the page itself, `guardar` and `salir` to
  // the bar, and saving ends up in the controller's `alGuardar`.
  const { marco, guardar, salir } = useFormulario(de.formulario, {
    titulo: 'Terminal Mercado Pago',
    recordar: false,
    alGuardar: de.alGuardar,
  })
  // Just the first load hides the sections. When 'Actualizar estado' loads again, `config` is
  // still there, this stays false, and the fields remain mounted. If the first load ends without a
  // config, the sections appear with the message but without the bar, as there is nothing to save
  // onto.
  const cargando = de.cargando && !de.config
  return (
    <PaginaColumnas
      titulo="Terminal Mercado Pago"
      icono="point_of_sale"
      marco={marco}
      acciones={[
        {
          icono: 'checklist',
          etiqueta: 'Conciliación de cobros',
          // The path has to be the same as the `ruta` under which the reconciliation page is
          // listed in `lugares`.
          alPresionar: () => abrirRuta('/conciliacion-mercadopago'),
        },
      ]}
      introduccion={
        <>
          <span>
            Cobra ventas y abonos de Tiendora en la terminal Point. El monto se envía a la terminal y la venta
            se registra al aprobarse el pago.
          </span>
          {!cargando && <Faltas de={de} />}
        </>
      }
      columna1={
        cargando ? (
          <ListaEsqueleto alto={54} />
        ) : (
          <>
            <Conexion de={de} />
            <Avanzada de={de} />
          </>
        )
      }
      columna2={cargando ? undefined : <Terminales de={de} />}
      barra={de.config && <BarraGuardar guardar={guardar} salir={salir} />}
    />
  )
})

/**
 * The choice is made out here because hooks can't be skipped inside a component: `Conectada`
 * creates its controller as soon as it is mounted.
 */
export default observer(function PantallaConexionMp() {
  return buscar('EstadoSesion').sinCuenta ? <PaginaSinCuenta titulo="Terminal Mercado Pago" /> : <Conectada />
})
