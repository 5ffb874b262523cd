#include "engine/draw/graphics.h"

#include <GLES3/gl3.h>
#include <fmt/format.h>

#include <algorithm>
#include <cstring>

#include "base/error.h"
#include "engine/core/frame_time.h"
#include "engine/draw/shaders.h"
#include "engine/draw/stack.h"
#include "engine/draw/texture.h"
#include "engine/system/log.h"
#include "engine/system/work_time.h"

namespace Engine {
namespace {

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

// A page comes onto the card when it's first drawn. One that can be read again from its file leaves it when it hasn't
// been seen for a while and another one needs the place: so a place in which one fought once costs nothing later.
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
  ClearPlace(place);
  return place;
}

// Letters lie with nothing but clear pixels between them, so what was here before would show at their edges.
void Graphics::ClearPlace(int place) {
  upload.assign(size_t(Stack::PageSize) * Stack::PageSize * 4, 0);
  for (int level = 0; level < Stack::Levels; ++level) {
    int size = Stack::PageSize >> level;
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, place, size, size, 1, GL_RGBA, GL_UNSIGNED_BYTE, upload.data());
  }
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
  stack.Waiting.insert(stack.Waiting.begin(), std::make_move_iterator(saved.begin()),
                       std::make_move_iterator(saved.end()));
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
    Guard(from.File,
          [&] { UploadPicture(place, 0, 0, from.Coming.valid() ? from.Coming.get() : Stack::ReadPage(from.File)); });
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
  bool isOnce = batch.What == Step::Once, isColor = batch.What == Step::Colors || isOnce,
       isHole = batch.What == Step::Holes;
  glColorMask(isColor, isColor, isColor, isColor);
  bool isTested = !isColor || isOnce || batch.MaskDepth > 0 || batch.IsOutside;
  (isTested ? glEnable : glDisable)(GL_STENCIL_TEST);
  if (!isTested) return;
  if (isHole) glStencilFunc(GL_ALWAYS, holeBit, holeBit);
  else glStencilFunc(GL_EQUAL, batch.MaskDepth, depthBits | (batch.IsOutside || isOnce ? holeBit : 0));
  glStencilMask(isHole || isOnce ? holeBit : isColor ? 0 : depthBits);
  uint32_t change = isOnce                     ? GL_INVERT
                    : isColor                  ? GL_KEEP
                    : isHole                   ? GL_REPLACE
                    : batch.What == Step::Mask ? GL_INCR
                                               : GL_DECR;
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

}  // namespace Engine
