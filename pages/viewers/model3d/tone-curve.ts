import { ShaderChunk } from "three";

const exposureFloor = "0.0099994";
const exposureCeiling = "0.6599994";

const contrast = [
  "-228.2265",
  "902.2821",
  "-1417.341",
  "1123.951",
  "-477.0247",
  "108.2751",
  "-11.58403",
  "0.6665249",
  "-0.001284292",
];

/** Keeps the colours of materials true under bright light. The matrices between primaries are the engine's. */
const toneCurve = /* glsl */ `
vec3 CustomToneMapping( vec3 color ) {
  const mat3 inset = mat3(
    vec3( 0.856627153315983, 0.137318972929847, 0.11189821299995 ),
    vec3( 0.0951212405381588, 0.761241990602591, 0.0767994186031903 ),
    vec3( 0.0482516061458583, 0.101439036467562, 0.811302368396859 )
  );
  const mat3 outset = mat3(
    vec3( 1.1271005818144368, -0.1413297634984383, -0.14132976349843826 ),
    vec3( -0.11060664309660323, 1.157823702216272, -0.11060664309660294 ),
    vec3( -0.016493938717834573, -0.016493938717834257, 1.2519364065950405 )
  );
  color = inset * ( LINEAR_SRGB_TO_LINEAR_REC2020 * ( color * toneMappingExposure ) );
  vec3 t = ( log2( max( color, vec3( 1e-10 ) ) ) + 12.47393 ) / 25.0;
  vec3 u = clamp( ( t - ${exposureFloor} ) / 0.65, 0.0, 1.0 );
  vec3 e = vec3( ${contrast[0]} );
${contrast
  .slice(1)
  .map((coefficient) => `  e = e * u + ( ${coefficient} );`)
  .join("\n")}
  e = clamp( e, 0.0, 1.0 );
  e = mix( e, vec3( 0.0 ), vec3( lessThanEqual( t, vec3( ${exposureFloor} ) ) ) );
  e = mix( e, vec3( 1.0 ), vec3( greaterThanEqual( t, vec3( ${exposureCeiling} ) ) ) );
  return clamp( LINEAR_REC2020_TO_LINEAR_SRGB * ( outset * pow( e, vec3( 2.4 ) ) ), 0.0, 1.0 );
}`;

/** Takes the place of the engine's custom curve, in every shader compiled afterwards. */
export function installToneCurve(): void {
  ShaderChunk.tonemapping_pars_fragment = ShaderChunk.tonemapping_pars_fragment.replace(
    "vec3 CustomToneMapping( vec3 color ) { return color; }",
    toneCurve,
  );
}
