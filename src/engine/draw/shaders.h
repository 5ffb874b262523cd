/*
 * Holds the GLSL source of one vertex and one fragment shader, whose #ifdefs select the features
 * of each variant. The vertex shader looks up a material effect and passes it on. The fragment
 * shader samples the image, applies the effect, then whiteness and tint, then blends with the
 * backdrop (LAYERED), and at last discards by alpha (MASK). Both have to be compiled with the same
 * COLORS and SPATIAL, because these decide which outputs and inputs exist. SPATIAL needs COLORS,
 * which declares the values it uses. Colours stay premultiplied, so steps that add light limit it
 * to the alpha or scale it by that.
 */
#pragma once

// The shaders. Graphics compiles several variants of them by prepending #defines.
namespace Engine {

// Positions arrive ready for the screen, from -1 to 1. `ids` holds the texture layer in x, the
// effect in z and the whiteness in w, where 255 is fully white. Effect 0 means none and sets
// values that change nothing: red = (1, 0, 0, 0) just picks the red channel. Effect n reads
// effects[n - 1], so 100 is the highest. `local` is the position within the image: u = 0.3 in an
// area that starts at 0.2 and is 0.4 wide gives 0.25. Flat outputs come from a single vertex, so
// the vertices of a triangle should agree on their ids.
inline constexpr char vertexShader[] = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in uvec4 ids;
out highp vec2 texturePosition;
out lowp vec4 tint;
flat out highp int layer;
flat out lowp float white;
#ifdef COLORS
struct Effect {
  highp vec4 red, green, blue;
  highp vec4 alphaAndShine;
  highp vec4 light, move, area, second;
};
layout(std140) uniform Effects { Effect effects[100]; };
flat out highp vec4 red, green, blue;
#ifdef SPATIAL
flat out highp vec4 alphaAndShine, light, move, second;
out highp vec2 local;
#else
flat out highp float alpha;
#endif
#endif
void main() {
  gl_Position = vec4(position, 0.0, 1.0);
  texturePosition = uv;
  tint = color;
  layer = int(ids.x);
  white = float(ids.w) / 255.0;
#ifdef COLORS
  int effect = int(ids.z);
  red = vec4(1.0, 0.0, 0.0, 0.0);
  green = vec4(0.0, 1.0, 0.0, 0.0);
  blue = vec4(0.0, 0.0, 1.0, 0.0);
  if (effect > 0) {
    red = effects[effect - 1].red;
    green = effects[effect - 1].green;
    blue = effects[effect - 1].blue;
  }
#ifdef SPATIAL
  alphaAndShine = vec4(1.0, 0.0, 0.0, 0.0);
  light = move = second = vec4(0.0);
  local = vec2(0.0);
  if (effect > 0) {
    alphaAndShine = effects[effect - 1].alphaAndShine;
    light = effects[effect - 1].light;
    move = effects[effect - 1].move;
    second = effects[effect - 1].second;
    vec4 area = effects[effect - 1].area;
    local = (uv - area.xy) / area.zw;
  }
#else
  alpha = effect > 0 ? effects[effect - 1].alphaAndShine.x : 1.0;
#endif
#endif
}
)";

// Input and output colours have premultiplied alpha. The plain variant multiplies a texture by a colour. COLORS adds
// the material effects that change each pixel independently. SPATIAL adds those that depend on the position within the
// image, and support for render targets.
inline constexpr char fragmentShader[] = R"(
precision mediump float;
uniform lowp sampler2DArray layers;
uniform lowp sampler2D surface;
uniform float cutOff;
in highp vec2 texturePosition;
in lowp vec4 tint;
flat in highp int layer;
flat in lowp float white;
#ifdef COLORS
flat in highp vec4 red, green, blue;
#ifdef SPATIAL
flat in highp vec4 alphaAndShine, light, move, second;
in highp vec2 local;
#else
flat in highp float alpha;
#endif
#endif
out lowp vec4 result;

#ifdef LAYERED
uniform lowp sampler2D backdrop;
uniform highp int mode;

float Light(vec3 c) { return dot(c, vec3(0.3, 0.59, 0.11)); }
float Range(vec3 c) { return max(c.r, max(c.g, c.b)) - min(c.r, min(c.g, c.b)); }
vec3 WithLight(vec3 c, float light) {
  c += light - Light(c);
  float low = min(c.r, min(c.g, c.b)), high = max(c.r, max(c.g, c.b));
  if (low < 0.0) c = light + (c - light) * light / (light - low);
  if (high > 1.0) c = light + (c - light) * (1.0 - light) / (high - light);
  return c;
}
vec3 WithRange(vec3 c, float range) {
  float low = min(c.r, min(c.g, c.b));
  return (c - low) * range / max(Range(c), 0.0001);
}
vec3 Burn(vec3 s, vec3 d) { return 1.0 - min(vec3(1.0), (1.0 - d) / max(s, 0.0001)); }
vec3 Dodge(vec3 s, vec3 d) { return min(vec3(1.0), d / max(1.0 - s, 0.0001)); }

// Returns the colour of layer s on top of d. The modes are those of LayerBlend.
vec3 Layer(vec3 s, vec3 d) {
  vec3 isLight = step(0.5, s);
  switch (mode) {
    case 1: return min(s, d);
    case 2: return s * d;
    case 3: return Burn(s, d);
    case 4: return s + d - 1.0;
    case 5: return Light(s) < Light(d) ? s : d;
    case 6: return max(s, d);
    case 7: return s + d - s * d;
    case 8: return Dodge(s, d);
    case 9: return s + d;
    case 10: return Light(s) > Light(d) ? s : d;
    case 11: return mix(2.0 * s * d, 1.0 - 2.0 * (1.0 - s) * (1.0 - d), step(0.5, d));
    case 12: return mix(d - (1.0 - 2.0 * s) * d * (1.0 - d), d + (2.0 * s - 1.0) * (sqrt(d) - d), isLight);
    case 13: return mix(2.0 * s * d, 1.0 - 2.0 * (1.0 - s) * (1.0 - d), isLight);
    case 14: return mix(Burn(2.0 * s, d), Dodge(2.0 * s - 1.0, d), isLight);
    case 15: return d + 2.0 * s - 1.0;
    case 16: return mix(min(d, 2.0 * s), max(d, 2.0 * s - 1.0), isLight);
    case 17: return step(1.0, s + d);
    case 18: return abs(s - d);
    case 19: return s + d - 2.0 * s * d;
    case 20: return d - s;
    case 21: return d / max(s, 0.0001);
    case 22: return WithLight(WithRange(s, Range(d)), Light(d));
    case 23: return WithLight(WithRange(d, Range(s)), Light(d));
    case 24: return WithLight(s, Light(d));
    case 25: return WithLight(d, Light(s));
  }
  return s;
}
#endif

void main() {
#ifdef SPATIAL
  vec4 c;
  if (layer == 255) c = texture(surface, texturePosition);
  else c = texture(layers, vec3(texturePosition, layer));
  float alpha = alphaAndShine.x;
#else
  vec4 c = texture(layers, vec3(texturePosition, layer));
#endif
#ifdef ONCE
  if (c.a < 0.5) discard;
  c /= c.a;
#endif
#ifdef COLORS
  c = vec4(clamp(vec3(dot(red, c), dot(green, c), dot(blue, c)), 0.0, c.a * alpha), c.a * alpha);
#endif
#ifdef SPATIAL
  float shineWidth = alphaAndShine.y;
  if (shineWidth > 0.0) {  // A slanted band of light. It starts and ends outside the image.
    float band = local.x * 0.8 + (1.0 - local.y) * 0.2;
    float middle = mix(-shineWidth, 1.0 + shineWidth, alphaAndShine.z);
    c.rgb += c.a * 0.65 * (1.0 - smoothstep(0.3 * shineWidth, shineWidth, abs(band - middle)));
  }
  float secondTextureMode = alphaAndShine.w;  // 1 adds light, 2 masks the image, 3 clips at a line.
  if (secondTextureMode > 2.5) {  // Cuts off everything on one side of a line that can be rotated.
    highp vec2 fromMiddle = local - 0.5;
    c *= step(fromMiddle.x * sin(move.z) + fromMiddle.y * cos(move.z), 0.5 - move.y);
  } else if (secondTextureMode > 0.5) {
    highp vec2 position = fract(local + (secondTextureMode > 1.5 ? move.xy : vec2(move.x, 0.0)));
    vec4 other = textureLod(layers, vec3(second.xy + position * second.zw, move.w), 0.0);
    if (secondTextureMode > 1.5) c *= other.a;
    else c.rgb = c.rgb * (1.0 - light.a) + other.rgb * light.rgb * c.a;
  }
  c.rgb = min(c.rgb, c.aaa);
#endif
  c.rgb += white * (c.a - c.rgb);
  result = c * tint;
#ifdef LAYERED
  vec3 under = texelFetch(backdrop, ivec2(gl_FragCoord.xy), 0).rgb;
  result.rgb = clamp(Layer(result.rgb / max(result.a, 0.0001), under), 0.0, 1.0) * result.a;
#endif
#ifdef MASK
  if (result.a <= cutOff) discard;
#endif
}
)";

}  // namespace Engine
