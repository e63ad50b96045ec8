declare module '*.png' {
  const image: number;
  export default image;
}

declare module '*.gif' {
  const image: number;
  export default image;
}
