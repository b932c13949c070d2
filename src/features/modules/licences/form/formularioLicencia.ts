/*
 * Builds the controller behind the licence form: its starting values, its field rules, its check
 * and its way of saving. A record is turned into what can be typed, with the maximum as text and
 * the customer as a name, and turned back when it is saved. The password goes a way of its own,
 * apart from the record, both when it is read and when it is written.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import { type Asiento, clienteDe, type Licencia, textoAsiento } from '../Licencia'
import { obtenerLicencias } from '../ListaLicencias'

/**
 * Text, as the field holds it; leerMaximo makes the number.
 */
const ASIENTOS = '5'
/**
 * One object stands for every blank seat, so replace it and never write into it. Asientos spreads
 * it into a new one at each change.
 */
export const SIN_ASIENTO: Asiento = { persona: '', equipo: '', usuario: '' }

/** As many as were typed; nothing where that is no number of seats. */
export const leerMaximo = (texto: string): number | undefined => {
  const maximo = leerDinero(texto)
  // "0" stops at the first test, being falsy, and "1.5" at the second.
  return maximo && Number.isInteger(maximo) && maximo > 0 ? maximo : undefined
}

const CLAVE = { etiqueta: 'Clave / Key', sinCorreccion: true, obligatorio: 'La clave / key es obligatoria' }

export function nuevoFormularioLicencia(licencia?: Licencia) {
  const lista = obtenerLicencias()
  const visto = licencia ?? { ...lista.nuevo(), tipo: 'WINDOWS' }
  // State and hidden flag aren't asked for, so they are kept out of the form. Saving takes them
  // from the earlier record, and a discarded licence stays discarded when its notes change.
  const { idUuid: _, maxAsientos, estado: _estado, oculto: _oculto, ...datos } = visto
  const f = new Formulario(
    {
      ...datos,
      cliente: clienteDe(visto),
      contrasena: '',
      maxAsientos: licencia?.compartida ? String(maxAsientos) : ASIENTOS,
      // Whoever isn't sharing it has one to fill in.
      asientos: datos.compartida || datos.asientos.length ? datos.asientos : [SIN_ASIENTO],
      compra: visto.compra,
      activacion: visto.activacion,
      vencimiento: visto.vencimiento,
    },
    {
      campos: {
        clave: CLAVE,
        tipoOtro: { etiqueta: 'Especificar tipo' },
        producto: { etiqueta: 'Nombre del producto' },
        cliente: { etiqueta: 'Cliente (opcional, texto libre)' },
        proveedor: { etiqueta: 'Proveedor (quien nos vendió)' },
        proveedorWeb: { etiqueta: 'Web del proveedor', tipo: 'web' },
        proveedorTelefono: {
          etiqueta: 'Teléfono del proveedor',
          tipo: 'telefono',
          // It may have an extension, or be abroad.
          filtro: texto => texto,
        },
        notas: { etiqueta: 'Notas', lineas: 2 },
        usuarioCuenta: { etiqueta: 'Usuario de la cuenta', sinCorreccion: true },
        contrasena: {
          etiqueta: 'Contraseña de la cuenta',
          tipo: 'secreto',
          // Nobody mends what he doesn't see: a new one takes its place.
          deNuevo: true,
          ayuda: 'Se guarda cifrada, solo en este equipo',
        },
        maxAsientos: { etiqueta: 'Máximo de asientos / equipos', tipo: 'entero' },
      },
      // Blank seats don't count: Rosa, a blank and Beto fit a maximum of 2. The maximum is checked
      // first, as the seats can't be compared without it.
      revisar: ({ compartida, maxAsientos: texto, asientos }) => {
        if (!compartida) return undefined
        const maximo = leerMaximo(texto)
        if (!maximo) return { campo: 'maxAsientos', mensaje: 'Máximo de asientos inválido' }
        return asientos.filter(textoAsiento).length > maximo
          ? { campo: 'asientos', mensaje: 'Más asignaciones que asientos permitidos', titulo: 'Validación' }
          : undefined
      },
      // Permission comes before any writing, and a refusal ends with undefined and nothing saved.
      // The password comes last because it is stored against the saved licence.
      guardar: async ({ contrasena, maxAsientos: texto, ...escrito }, idUuid) => {
        const clave = licencia ? 'acc.licencias.mutar' : 'acc.licencias.crear'
        if (
          !(await pedirPermiso(clave, { titulo: 'Licencias', lineas: [escrito.producto || escrito.clave] }))
        )
          return undefined
        const { compartida, asientos } = escrito
        // A new record takes the id that the form hands over.
        const antes = licencia ?? lista.nuevo({ idUuid })
        const guardada = await lista.guardar(
          {
            ...antes,
            ...escrito,
            // Another name is another customer.
            ...(escrito.cliente === clienteDe(antes) ? { cliente: antes.cliente } : { idCliente: '' }),
            maxAsientos: compartida ? (leerMaximo(texto) ?? 1) : 1,
            asientos: (compartida ? asientos : asientos.slice(0, 1)).filter(textoAsiento),
          },
          licencia,
        )
        // Typed on another device it is there, and stays.
        if ('contrasena' in f.cambios) await lista.guardarContrasena(guardada, contrasena)
        return guardada
      },
      alFallar: 'No se pudo guardar la licencia',
    },
  )
  // Not awaited: the form is there at once with an empty password, which is filled in later.
  if (licencia)
    void lista.contrasenaDe(licencia).then(
      contrasena => f.completar('contrasena', contrasena),
      // It can't be opened now: whoever types nothing leaves it as it is.
      () => {},
    )
  return f
}

export type FormularioLicencia = ReturnType<typeof nuevoFormularioLicencia>
