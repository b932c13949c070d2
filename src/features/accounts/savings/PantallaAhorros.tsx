import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { type Ahorro, obtenerAhorros, pedirPermisoAhorro } from './ListaAhorros'

const yo = () => buscar('EstadoSesion').usuarioActual.usuario

export const seVe = ({ privado, dueno }: Ahorro) =>
  !privado || dueno === yo() || tienePermiso('acc.ahorros.ver_privados')

interface Datos {
  nombre: string
  notas: string
  meta: string
  privado: boolean
}

const DialogoAhorro = observer(({ ahorro, cerrar }: { ahorro?: Ahorro; cerrar: (hecho?: true) => void }) => {
  const de = useControlador(
    'FormularioAhorro',
    () =>
      new Formulario<Datos, true>(
        {
          nombre: ahorro?.nombre ?? '',
          notas: ahorro?.notas ?? '',
          meta: ahorro?.meta ? ahorro.meta.toFixed(2) : '',
          privado: ahorro?.privado ?? false,
        },
        {
          revisar: ({ nombre }) =>
            nombre.trim() ? undefined : { campo: 'nombre', mensaje: 'Escribe el nombre del ahorro' },
          async guardar({ meta, ...datos }, nuevo) {
            if (!(await pedirPermisoAhorro(datos.nombre, ahorro ? 'Cambiar ahorro' : 'Nuevo ahorro')))
              return undefined
            const { idUuid = nuevo, saldo = 0, dueno = yo() } = ahorro ?? {}
            await obtenerAhorros().guardar(
              { ...datos, idUuid, saldo, dueno, meta: leerDinero(meta) ?? 0 },
              ahorro,
            )
            return true
          },
        },
      ),
  )
  return (
    <DialogoFormulario
      de={de}
      titulo={ahorro ? 'Editar ahorro' : 'Nuevo ahorro'}
      icono="savings_outlined"
      etiqueta={ahorro ? 'Guardar' : 'Crear'}
      cerrar={cerrar}
    >
      <Campo
        de={de}
        campo="nombre"
        etiqueta="Nombre"
        pista="Ej. Aguinaldo, Camioneta, Emergencias"
        requerido
        autoFocus
      />
      <Campo de={de} campo="notas" etiqueta="Notas (opcional)" />
      <Campo de={de} campo="meta" etiqueta="Juntar (opcional)" tipo="dinero" ayuda="La meta de este ahorro" />
      <Interruptor
        etiqueta="Privado"
        detalle="Solo tú (y quien tenga permiso) lo ve"
        valor={de.datos.privado}
        alCambiar={privado => de.cambiar('privado', privado)}
      />
    </DialogoFormulario>
  )
})

export const abrirAhorro = (ahorro?: Ahorro): Promise<true | undefined> =>
  abrirDialogo<true>(cerrar => <DialogoAhorro ahorro={ahorro} cerrar={cerrar} />, 'ahorro')

export const faltaPara = ({ meta, saldo }: Ahorro): string | false =>
  meta > 0 && (saldo >= meta ? 'Meta cumplida' : `Faltan ${formatearDinero(meta - saldo)}`)

async function nuevo(): Promise<void> {
  if (await abrirAhorro()) avisarHecho('Ahorro creado')
}

/** What is put aside, and for what. */
export default observer(function PantallaAhorros() {
  const [lista] = useState(
    () =>
      new ListaFiltrada<Ahorro>({
        fuente: obtenerAhorros,
        entra: seVe,
        texto: ({ nombre, notas }) => [nombre, notas],
        ordenes: {
          nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre },
          saldo: { etiqueta: 'Mayor saldo', por: ({ saldo }) => saldo, descendente: true },
        },
      }),
  )
  return (
    <PaginaLista
      lista={lista}
      titulo="Ahorros"
      icono="savings_outlined"
      registros={['ahorro', 'ahorros']}
      pista="Buscar ahorro"
      alta={{ etiqueta: 'Nuevo ahorro', alPresionar: nuevo }}
      nombre={({ nombre }) => nombre}
      dibujar={ahorro => (
        <FilaLista
          icono={ahorro.privado ? 'lock_outlined' : 'savings_outlined'}
          titulo={ahorro.nombre}
          datos={[ahorro.notas, ahorro.meta > 0 && `Meta ${formatearDinero(ahorro.meta)}`]}
          cifra={formatearDinero(ahorro.saldo)}
          estado={faltaPara(ahorro)}
          tono={ahorro.meta > 0 && ahorro.saldo >= ahorro.meta ? 'exito' : 'normal'}
        />
      )}
      alAbrir={ahorro => void abrirRegistro('/ahorros/cinta', ahorro)}
      pie={ahorros => `Ahorrado ${formatearDinero(ahorros.reduce((suma, { saldo }) => suma + saldo, 0))}`}
      vacio={{
        titulo: 'Aún no tienes ahorros',
        mensaje: 'Aparta dinero para el aguinaldo, una camioneta o una emergencia, y mira cuánto falta.',
      }}
    />
  )
})
