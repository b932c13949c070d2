import Chip from '@mui/material/Chip'
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { marca } from '#nav/keyboard/marcas'
import { useControlador } from '#nav/routes/pagina'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { CampoLugar } from '#ui/maps/CampoLugar'
import type { Lugar } from '#ui/maps/lugar'
import { Seccion } from '#ui/pages/Seccion'
import { obtenerListaSucursalesCliente, type SucursalCliente } from '../ListaSucursalesCliente'

interface PropsDialogo {
  cliente: Cliente
  sucursal?: SucursalCliente
  cerrar: () => void
}

const lugarDe = ({ latitud, longitud }: Partial<SucursalCliente> = {}): Lugar | undefined =>
  latitud === undefined || longitud === undefined ? undefined : { latitud, longitud, etiqueta: '' }

const DialogoSucursal = observer(({ cliente, sucursal, cerrar }: PropsDialogo) => {
  const sucursales = obtenerListaSucursalesCliente()
  const de = useControlador(
    'FormularioSucursal',
    () =>
      new Formulario(
        {
          nombreSucursal: sucursal?.nombreSucursal ?? '',
          direccionTexto: sucursal?.direccionTexto ?? '',
          lugar: lugarDe(sucursal),
        },
        {
          campos: {
            nombreSucursal: {
              etiqueta: 'Nombre',
              pista: 'Bodega norte',
              obligatorio: 'Escribe cómo se llama el lugar',
              autoFocus: true,
              maximo: 120,
            },
            direccionTexto: { etiqueta: 'Dirección', lineas: 2, deCorrido: true, maximo: 300 },
          },
          guardar: ({ lugar, ...textos }) => {
            const datos = { ...textos, latitud: lugar?.latitud, longitud: lugar?.longitud }
            return sucursal
              ? sucursales.guardar({ ...sucursal, ...datos }, sucursal)
              : sucursales.crear(cliente, datos)
          },
        },
      ),
  )
  const quitar = async () => {
    await sucursales.guardar({ ...sucursal!, eliminado: 'S' }, sucursal)
    cerrar()
  }
  return (
    <DialogoFormulario
      de={de}
      titulo={sucursal ? 'Editar sucursal' : 'Agregar sucursal'}
      icono="place_outlined"
      cerrar={() => cerrar()}
      otras={sucursal && [{ etiqueta: 'Quitar', destructiva: true, alPresionar: quitar }]}
    >
      <Campos de={de} nombres={['nombreSucursal', 'direccionTexto']} />
      <MarcoDeCampo de={de} campo="lugar">
        {campo => (
          <CampoLugar
            {...campo}
            etiqueta="Ubicación de la sucursal"
            ayuda="Opcional. Marca el sitio para identificarlo después."
          />
        )}
      </MarcoDeCampo>
    </DialogoFormulario>
  )
})

/** Where a customer wants his things delivered, or his repairs done. */
export const SeccionSucursales = observer(({ cliente }: { cliente: Cliente }) => {
  const abrir = (sucursal?: SucursalCliente) =>
    abrirDialogo<void>(cerrar => (
      <DialogoSucursal cliente={cliente} sucursal={sucursal} cerrar={() => cerrar()} />
    ))
  return (
    <Seccion
      titulo="Sucursales y lugares"
      icono="place_outlined"
      subtitulo="Dónde se le entrega o se le atiende. Se guardan al momento."
      accesorio={<Boton icono="add" etiqueta="Agregar sucursal" alPresionar={() => abrir()} />}
    >
      <div style={{ display: 'flex', flexWrap: 'wrap', gap: 8 }}>
        {obtenerListaSucursalesCliente()
          .deCliente(cliente)
          .map(sucursal => (
            <Chip
              key={sucursal.idUuid}
              label={[sucursal.nombreSucursal, sucursal.direccionTexto].filter(Boolean).join(' · ')}
              onClick={() => void abrir(sucursal)}
              {...marca('boton', sucursal.nombreSucursal)}
            />
          ))}
      </div>
    </Seccion>
  )
})
