import { RelojChecador } from '#features/time-clock/RelojChecador'

const HORA = 3_600_000

/** Two people at the time clock: one is here, the other forgot to say that she went. */
export async function surtirJornada() {
  const { empleados, checadas } = new RelojChecador()
  const ahora = Date.now()
  const horas = { 'Ana Torres': [-30], 'Luis Pech': [-27, -19, -3] }
  for (const [nombre, momentos] of Object.entries(horas)) {
    const { idUuid } = await empleados.guardar(empleados.nuevo({ nombre }))
    for (const momento of momentos)
      await checadas.guardar(
        checadas.nuevo({ idEmpleado: idUuid, horaEquipo: new Date(ahora + momento * HORA) }),
      )
  }
}
