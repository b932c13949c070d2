export function instalar() {}
