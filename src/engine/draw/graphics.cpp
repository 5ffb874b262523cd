#include "engine/draw/graphics.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>
#include <fmt/format.h>

#include <algorithm>
#include <cstring>

#include "base/error.h"
#include "engine/core/frame_time.h"
#include "engine/draw/stack.h"
#include "engine/draw/texture.h"
#include "engine/system/work_time.h"
#include "engine/system/log.h"

namespace Engine {
namespace {

const char vertexShader[] = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in uvec4 what;
uniform ivec4 places[64];  // Where each page lies among those on the card.
int PlaceOf(int page) { return places[page >> 2][page & 3]; }
out highp vec2 at;
out lowp vec4 tint;
flat out highp int page;
flat out lowp float white;
#ifdef COLORS
struct Effect {
  highp vec4 red, green, blue;
  highp vec4 alphaAndShine;
  highp vec4 light, move, area, second;
};
layout(std140) uniform Effects { Effect effects[100]; };
flat out highp vec4 red, green, blue;
#ifdef ACROSS
flat out highp vec4 alphaAndShine, light, move, second;
out highp vec2 local;
#else
flat out highp float alpha;
#endif
#endif
void main() {
  gl_Position = vec4(position, 0.0, 1.0);
  at = uv;
  tint = color;
  page = PlaceOf(int(what.x));
  white = float(what.z) / 255.0;
#ifdef COLORS
  int effect = int(what.y);
  red = vec4(1.0, 0.0, 0.0, 0.0);
  green = vec4(0.0, 1.0, 0.0, 0.0);
  blue = vec4(0.0, 0.0, 1.0, 0.0);
  if (effect > 0) {
    red = effects[effect - 1].red;
    green = effects[effect - 1].green;
    blue = effects[effect - 1].blue;
  }
#ifdef ACROSS
  alphaAndShine = vec4(1.0, 0.0, 0.0, 0.0);
  light = move = second = vec4(0.0);
  local = vec2(0.0);
  if (effect > 0) {
    alphaAndShine = effects[effect - 1].alphaAndShine;
    light = effects[effect - 1].light;
    move = effects[effect - 1].move;
    move.w = float(PlaceOf(int(move.w)));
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

// Colours come and go with their alpha multiplied in. Most of all is a picture times a colour; COLORS adds what a
// Material does to each pixel, ACROSS what it does across a picture, and render targets.
const char fragmentShader[] = R"(
precision mediump float;
uniform lowp sampler2DArray pages;
uniform lowp sampler2D surface;
uniform float cutOff;
in highp vec2 at;
in lowp vec4 tint;
flat in highp int page;
flat in lowp float white;
#ifdef COLORS
flat in highp vec4 red, green, blue;
#ifdef ACROSS
flat in highp vec4 alphaAndShine, light, move, second;
in highp vec2 local;
#else
flat in highp float alpha;
#endif
#endif
out lowp vec4 result;

#ifdef LAYERED
uniform lowp sampler2D below;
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

// The colour of layer s upon d, in the order of LayerBlend.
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
#ifdef ACROSS
  vec4 c;
  if (page == 255) c = texture(surface, at);
  else c = texture(pages, vec3(at, page));
  float alpha = alphaAndShine.x;
#else
  vec4 c = texture(pages, vec3(at, page));
#endif
#ifdef ONCE
  if (c.a < 0.5) discard;
  c /= c.a;
#endif
#ifdef COLORS
  c = vec4(clamp(vec3(dot(red, c), dot(green, c), dot(blue, c)), 0.0, c.a * alpha), c.a * alpha);
#endif
#ifdef ACROSS
  float shineWidth = alphaAndShine.y;
  if (shineWidth > 0.0) {  // A slanting band that comes from beyond one side and leaves beyond the other.
    float band = local.x * 0.8 + (1.0 - local.y) * 0.2;
    float middle = mix(-shineWidth, 1.0 + shineWidth, alphaAndShine.z);
    c.rgb += c.a * 0.65 * (1.0 - smoothstep(0.3 * shineWidth, shineWidth, abs(band - middle)));
  }
  float secondKind = alphaAndShine.w;
  if (secondKind > 2.5) {  // What lies beyond a turning line is cut off.
    highp vec2 fromMiddle = local - 0.5;
    c *= step(fromMiddle.x * sin(move.z) + fromMiddle.y * cos(move.z), 0.5 - move.y);
  } else if (secondKind > 0.5) {
    highp vec2 place = fract(local + (secondKind > 1.5 ? move.xy : vec2(move.x, 0.0)));
    vec4 other = textureLod(pages, vec3(second.xy + place * second.zw, move.w), 0.0);
    if (secondKind > 1.5) c *= other.a;
    else c.rgb = c.rgb * (1.0 - light.a) + other.rgb * light.rgb * c.a;
  }
  c.rgb = min(c.rgb, c.aaa);
#endif
  c.rgb += white * (c.a - c.rgb);
  result = c * tint;
#ifdef LAYERED
  vec3 under = texelFetch(below, ivec2(gl_FragCoord.xy), 0).rgb;
  result.rgb = clamp(Layer(result.rgb / max(result.a, 0.0001), under), 0.0, 1.0) * result.a;
#endif
#ifdef MASK
  if (result.a <= cutOff) discard;
#endif
}
)";

// Adds the time until its end.
class Stopwatch {
public:
  explicit Stopwatch(double& seconds) : seconds(seconds), start(WorkTime()) {}
  ~Stopwatch() { seconds += WorkTime() - start; }

private:
  double& seconds;
  double start;
};

using Step = Painter::Step;

// The lower bits of the stencil count the masks around a pixel, the highest one marks the holes.
constexpr int depthBits = 0x7f, holeBit = 0x80;

constexpr size_t effectBytes = sizeof(Material::Effect) * 100;

std::vector<uint32_t>& Forgotten() {
  static auto& surfaces = *new std::vector<uint32_t>;  // Never destroyed, as render targets may go at the very end.
  return surfaces;
}

uint32_t Compile(uint32_t kind, const char* switches, const char* source) {
  uint32_t shader = glCreateShader(kind);
  const char* parts[] = {"#version 300 es\n", switches, source};
  glShaderSource(shader, 3, parts, nullptr);
  glCompileShader(shader);
  int isFine = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &isFine);
  if (isFine) return shader;
  char message[2000] = "";
  glGetShaderInfoLog(shader, sizeof message, nullptr, message);
  throw Error(fmt::format("A shader does not compile: {}", message));
}

}  // namespace

struct Graphics::Target {
  uint32_t Surface = 0, Frame = 0, Depth = 0;
  int Width = 0, Height = 0;
};

static std::string Tell(GLenum what) {
  const GLubyte* text = glGetString(what);
  return text ? reinterpret_cast<const char*>(text) : "";
}
std::string Graphics::DeviceName() { return Tell(GL_RENDERER); }
std::string Graphics::DeviceType() { return Tell(GL_VERSION); }

Graphics::Graphics() {
  places.fill(-1);
  places.back() = int(places.size()) - 1;  // What is on no page.
  Stack::Instance().ReadsAhead = true;
  plain = MakeProgram("");
  colors = MakeProgram("#define COLORS\n");
  across = MakeProgram("#define COLORS\n#define ACROSS\n");
  once = MakeProgram("#define COLORS\n#define ONCE\n");
  mask = MakeProgram("#define MASK\n");
  cutOff = glGetUniformLocation(mask, "cutOff");

  glGenVertexArrays(1, &layout);
  glBindVertexArray(layout);
  uint32_t buffers[3];
  glGenBuffers(3, buffers);
  corners = buffers[0];
  indices = buffers[1];
  effects = buffers[2];
  glBindBuffer(GL_ARRAY_BUFFER, corners);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
  using Corner = Painter::Corner;
  auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
  glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Corner), offset(0));
  glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Corner), offset(offsetof(Corner, U)));
  glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Corner), offset(offsetof(Corner, Color)));
  glVertexAttribIPointer(3, 4, GL_UNSIGNED_BYTE, sizeof(Corner), offset(offsetof(Corner, Page)));
  for (uint32_t i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
}

Graphics::~Graphics() {
  SavePages();
  for (Target& target : targets) {
    glDeleteFramebuffers(1, &target.Frame);
    glDeleteRenderbuffers(1, &target.Depth);
    glDeleteTextures(1, &target.Surface);
  }
  glDeleteTextures(1, &pages);
  glDeleteTextures(1, &below);
  uint32_t buffers[] = {corners, indices, effects};
  glDeleteBuffers(3, buffers);
  glDeleteVertexArrays(1, &layout);
  for (uint32_t program : {plain, colors, across, once, layered, mask}) glDeleteProgram(program);
}

uint32_t Graphics::MakeProgram(const char* switches) {
  uint32_t program = glCreateProgram();
  uint32_t shaders[] = {Compile(GL_VERTEX_SHADER, switches, vertexShader),
                        Compile(GL_FRAGMENT_SHADER, switches, fragmentShader)};
  for (uint32_t shader : shaders) glAttachShader(program, shader);
  glLinkProgram(program);
  for (uint32_t shader : shaders) glDeleteShader(shader);
  int isFine = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &isFine);
  if (!isFine) throw Error("The shaders do not fit together.");
  glUseProgram(program);
  glUniform1i(glGetUniformLocation(program, "pages"), 0);
  glUniform1i(glGetUniformLocation(program, "surface"), 1);
  glUniform1i(glGetUniformLocation(program, "below"), 2);
  TellPlaces(program);
  uint32_t block = glGetUniformBlockIndex(program, "Effects");
  if (block != GL_INVALID_INDEX) glUniformBlockBinding(program, block, 0);
  return program;
}

Graphics::Target& Graphics::MakeTarget(int targetWidth, int targetHeight) {
  Target target{.Width = targetWidth, .Height = targetHeight};
  glGenTextures(1, &target.Surface);
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D, target.Surface);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, targetWidth, targetHeight);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  glGenRenderbuffers(1, &target.Depth);
  glBindRenderbuffer(GL_RENDERBUFFER, target.Depth);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, targetWidth, targetHeight);
  glGenFramebuffers(1, &target.Frame);
  glBindFramebuffer(GL_FRAMEBUFFER, target.Frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target.Surface, 0);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, target.Depth);
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
    throw Error(fmt::format("No render target of {} x {} pixels can be made.", targetWidth, targetHeight));
  }
  targets.push_back(target);
  return targets.back();
}

void Graphics::SetScreen(int newWidth, int newHeight, bool hasWindow) {
  if (screen) Forget(screen);
  screen = hasWindow ? 0 : MakeTarget(newWidth, newHeight).Surface;
  screenWidth = newWidth;
  screenHeight = newHeight;
}

void Graphics::Forget(uint32_t surface) { Forgotten().push_back(surface); }

void Graphics::Begin(Texture* texture) {
  Stopwatch watch(Seconds);
  for (uint32_t surface : Forgotten()) {
    auto gone = std::find_if(targets.begin(), targets.end(), [&](const Target& t) { return t.Surface == surface; });
    if (gone == targets.end()) continue;
    glDeleteFramebuffers(1, &gone->Frame);
    glDeleteRenderbuffers(1, &gone->Depth);
    glDeleteTextures(1, &gone->Surface);
    targets.erase(gone);
  }
  Forgotten().clear();

  if (texture && !texture->Surface) texture->Surface = MakeTarget(texture->Width, texture->Height).Surface;
  width = texture ? texture->Width : screenWidth;
  height = texture ? texture->Height : screenHeight;
  uint32_t surface = texture ? texture->Surface : screen, frame = 0;
  for (const Target& target : targets) {
    if (target.Surface == surface) frame = target.Frame;
  }
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glViewport(0, 0, width, height);
}

void Graphics::Clear(Color color) {
  Stopwatch watch(Seconds);
  glStencilMask(0xff);
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
  glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void Graphics::ClearDepth() {
  glStencilMask(0xff);
  glClear(GL_STENCIL_BUFFER_BIT);
}

void Graphics::Finish() { glFlush(); }

void Graphics::TellPlaces(uint32_t program) {
  glUseProgram(program);
  glUniform4iv(glGetUniformLocation(program, "places"), GLsizei(places.size() / 4), places.data());
}

// A page comes onto the card when it's first drawn. One that can be read again from its file leaves it when it hasn't been
// seen for a while and another one needs the place: so a place in which one fought once costs nothing later.
int Graphics::PlaceOf(int page) {
  constexpr int64_t patience = 300;
  std::vector<Stack::Page>& all = Stack::Instance().Pages;
  int& place = places[size_t(page)];
  if (place >= 0) return place;

  auto found = std::ranges::find(pageAt, -1);
  if (found == pageAt.end()) {
    found = std::ranges::find_if(pageAt, [&](int other) {
      return !all[size_t(other)].File.empty() && Time.Frame - all[size_t(other)].LastSeen > patience;
    });
  }
  if (found == pageAt.end()) {
    size_t count = pageAt.size();
    GrowPages(std::max(4, int(count) + 2));
    found = pageAt.begin() + std::ptrdiff_t(count);
  }
  if (*found >= 0) {
    all[size_t(*found)].IsRead = false;
    places[size_t(*found)] = -1;
  }
  *found = page;
  place = int(found - pageAt.begin());
  arePlacesTold = false;
  return place;
}

void Graphics::GrowPages(int count) {
  uint32_t grown = 0;
  glGenTextures(1, &grown);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D_ARRAY, grown);
  glTexStorage3D(GL_TEXTURE_2D_ARRAY, Stack::Levels, GL_RGBA8, Stack::PageSize, Stack::PageSize, count);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  if (pages) {
    int before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    uint32_t frame = 0;
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    for (int place = 0; place < int(pageAt.size()); ++place) {
      for (int level = 0; level < Stack::Levels; ++level) {
        int size = Stack::PageSize >> level;
        glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, pages, level, place);
        glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, place, 0, 0, size, size);
      }
    }
    glBindFramebuffer(GL_FRAMEBUFFER, uint32_t(before));
    glDeleteFramebuffers(1, &frame);
    glDeleteTextures(1, &pages);
  }
  pages = grown;
  pageAt.resize(size_t(count), -1);
}

// Pictures outlive their card: the next one gets them back.
void Graphics::SavePages() {
  Stack& stack = Stack::Instance();
  uint32_t frame = 0;
  glGenFramebuffers(1, &frame);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  width = height = Stack::PageSize;
  std::vector<Stack::Upload> saved;
  for (size_t place = 0; place < pageAt.size(); ++place) {
    int page = pageAt[place];
    if (page < 0) continue;
    stack.Pages[size_t(page)].IsRead = false;
    if (!stack.Pages[size_t(page)].File.empty()) continue;
    glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, pages, 0, int(place));
    Pixels pixels = Read(), upright(width, height);
    for (int y = 0; y < height; ++y) std::copy_n(pixels.At(0, height - 1 - y), size_t(width) * 4, upright.At(0, y));
    saved.push_back({page, 0, 0, std::move(upright)});
  }
  stack.Waiting.insert(stack.Waiting.begin(), std::make_move_iterator(saved.begin()), std::make_move_iterator(saved.end()));
  glDeleteFramebuffers(1, &frame);
}

void Graphics::UploadPicture(int place, int left, int top, const Pixels& pixels) {
  upload.resize(pixels.Data.size());
  for (size_t i = 0; i < upload.size(); i += 4) {
    unsigned alpha = pixels.Data[i + 3];
    for (size_t c = 0; c < 3; ++c) upload[i + c] = uint8_t((pixels.Data[i + c] * alpha + 127) / 255);
    upload[i + 3] = uint8_t(alpha);
  }
  int levelWidth = pixels.Width, levelHeight = pixels.Height;
  for (int level = 0; level < Stack::Levels; ++level) {
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, left >> level, top >> level, place, levelWidth, levelHeight, 1, GL_RGBA,
                    GL_UNSIGNED_BYTE, upload.data());
    int halfWidth = levelWidth / 2, halfHeight = levelHeight / 2;
    if (halfWidth == 0 || halfHeight == 0) break;
    uint8_t* to = upload.data();
    for (int y = 0; y < halfHeight; ++y) {
      const uint8_t* upper = upload.data() + size_t(2 * y) * size_t(levelWidth) * 4;
      const uint8_t* lower = upper + size_t(levelWidth) * 4;
      for (int x = 0; x < halfWidth; ++x, upper += 8, lower += 8) {
        for (int c = 0; c < 4; ++c) *to++ = uint8_t((upper[c] + upper[c + 4] + lower[c] + lower[c + 4] + 2) / 4);
      }
    }
    levelWidth = halfWidth;
    levelHeight = halfHeight;
  }
}

void Graphics::UploadPages(const std::vector<bool>& used) {
  Stack& stack = Stack::Instance();
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D_ARRAY, pages);

  for (const Stack::Upload& waiting : stack.Waiting) {
    UploadPicture(PlaceOf(waiting.Page), waiting.Left, waiting.Top, waiting.Picture);
  }
  stack.Waiting.clear();
  for (size_t page = 0; page < used.size(); ++page) {
    if (used[page]) stack.Pages[page].LastSeen = Time.Frame;
  }
  for (size_t page = 0; page < used.size(); ++page) {
    Stack::Page& from = stack.Pages[page];
    if (!used[page]) continue;
    int place = PlaceOf(int(page));
    if (from.File.empty() || std::exchange(from.IsRead, true)) continue;
    Guard(from.File, [&] { UploadPicture(place, 0, 0, from.Coming.valid() ? from.Coming.get() : Stack::ReadPage(from.File)); });
  }
  if (std::exchange(arePlacesTold, true)) return;
  for (uint32_t program : {plain, colors, across, once, layered, mask}) {
    if (program) TellPlaces(program);
  }
}

void Graphics::Draw(const Painter& painter) {
  if (painter.Batches.empty()) return;
  Stopwatch watch(Seconds);
  UploadPages(painter.UsedPages);
  glBindVertexArray(layout);
  glBindBuffer(GL_ARRAY_BUFFER, corners);
  auto fill = [](uint32_t kind, const auto& list) {
    glBufferData(kind, GLsizeiptr(list.size() * sizeof(list[0])), list.data(), GL_STREAM_DRAW);
  };
  fill(GL_ARRAY_BUFFER, painter.Corners);
  fill(GL_ELEMENT_ARRAY_BUFFER, painter.Indices);
  glEnable(GL_BLEND);
  glDisable(GL_DEPTH_TEST);

  for (const Painter::Batch& batch : painter.Batches) {
    if (batch.What == Step::NoHoles) {
      glStencilMask(holeBit);
      glClear(GL_STENCIL_BUFFER_BIT);
      continue;
    }
    if (batch.IndexCount == 0) continue;
    SetMasks(batch);
    SetProgram(batch, painter);
    SetBlend(Blend(batch.Blend));
    glDrawElements(GL_TRIANGLES, int(batch.IndexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(size_t(batch.FirstIndex) * sizeof(uint32_t)));
    ++DrawCalls;
  }
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glDisable(GL_STENCIL_TEST);
}

void Graphics::SetMasks(const Painter::Batch& batch) {
  bool isOnce = batch.What == Step::Once, isColor = batch.What == Step::Colors || isOnce, isHole = batch.What == Step::Holes;
  glColorMask(isColor, isColor, isColor, isColor);
  bool isTested = !isColor || isOnce || batch.MaskDepth > 0 || batch.IsOutside;
  (isTested ? glEnable : glDisable)(GL_STENCIL_TEST);
  if (!isTested) return;
  if (isHole) glStencilFunc(GL_ALWAYS, holeBit, holeBit);
  else glStencilFunc(GL_EQUAL, batch.MaskDepth, depthBits | (batch.IsOutside || isOnce ? holeBit : 0));
  glStencilMask(isHole || isOnce ? holeBit : isColor ? 0 : depthBits);
  uint32_t change = isOnce ? GL_INVERT : isColor ? GL_KEEP : isHole ? GL_REPLACE : batch.What == Step::Mask ? GL_INCR : GL_DECR;
  glStencilOp(GL_KEEP, GL_KEEP, change);
}

void Graphics::SetProgram(const Painter::Batch& batch, const Painter& painter) {
  if (batch.Surface) {
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, batch.Surface);
  }
  if (batch.What != Step::Colors && batch.What != Step::Once) {
    glUseProgram(mask);
    glUniform1f(cutOff, batch.CutOff);
    return;
  }
  if (batch.Kind == Material::Kind::Plain && batch.What == Step::Colors) {
    glUseProgram(plain);
    return;
  }

  glBindBuffer(GL_UNIFORM_BUFFER, effects);
  glBufferData(GL_UNIFORM_BUFFER, effectBytes, nullptr, GL_STREAM_DRAW);
  if (batch.EffectCount > 0) {
    glBufferSubData(GL_UNIFORM_BUFFER, 0, GLsizeiptr(batch.EffectCount * sizeof(Material::Effect)),
                    &painter.Effects[batch.FirstEffect]);
  }
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, effects);
  if (!batch.Layered) {
    glUseProgram(batch.What == Step::Once ? once : batch.Kind == Material::Kind::Colors ? colors : across);
    return;
  }

  if (!layered) {  // Rarely used, so made late.
    layered = MakeProgram("#define COLORS\n#define ACROSS\n#define LAYERED\n");
    layerMode = glGetUniformLocation(layered, "mode");
    glGenTextures(1, &below);
  }
  glUseProgram(layered);
  glUniform1i(layerMode, batch.Layered);
  glActiveTexture(GL_TEXTURE2);
  glBindTexture(GL_TEXTURE_2D, below);
  glCopyTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 0, 0, width, height, 0);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
}

void Graphics::SetBlend(Blend blend) {
  glBlendEquationSeparate(GL_FUNC_ADD, GL_FUNC_ADD);
  switch (blend) {
    case Blend::Alpha:
    case Blend::Add: glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
    case Blend::Multiply: glBlendFuncSeparate(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE); break;
    case Blend::Opaque: glBlendFunc(GL_ONE, GL_ZERO); break;
    case Blend::Screen: glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_COLOR); break;
    case Blend::Darken:
    case Blend::Lighten:
      glBlendEquationSeparate(blend == Blend::Darken ? GL_MIN : GL_MAX, GL_FUNC_ADD);
      glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
      break;
    case Blend::Subtract:
      glBlendEquationSeparate(GL_FUNC_REVERSE_SUBTRACT, GL_FUNC_ADD);
      glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
      break;
  }
}

Pixels Graphics::Read() {
  Pixels upright(width, height), read(width, height);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, read.Data.data());
  for (int y = 0; y < height; ++y) {
    std::copy_n(read.At(0, height - 1 - y), size_t(width) * 4, upright.At(0, y));
  }
  for (size_t i = 0; i < upright.Data.size(); i += 4) {
    unsigned alpha = upright.Data[i + 3];
    if (alpha == 0 || alpha == 255) continue;
    for (size_t c = 0; c < 3; ++c) upright.Data[i + c] = uint8_t(std::min(255u, upright.Data[i + c] * 255u / alpha));
  }
  return upright;
}

OffscreenContext::OffscreenContext() {
  auto openDisplay = reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
  display = openDisplay ? openDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr)
                        : eglGetDisplay(EGL_DEFAULT_DISPLAY);
  if (!eglInitialize(display, nullptr, nullptr)) throw Error("EGL finds nothing to draw with, not even software.");
  eglBindAPI(EGL_OPENGL_ES_API);
  const int wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
  EGLConfig config = nullptr;
  int count = 0;
  eglChooseConfig(display, wanted, &config, 1, &count);
  const int version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
  context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
  if (!context || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) {
    throw Error("EGL gives no OpenGL ES 3.0 context without a window.");
  }
}

OffscreenContext::~OffscreenContext() {
  eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
  eglDestroyContext(display, context);
}

}  // namespace Engine
