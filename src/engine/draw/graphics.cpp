#include "engine/draw/graphics.h"

#include <GLES3/gl3.h>
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <utility>

#include "base/error.h"
#include "engine/draw/shaders.h"
#include "engine/draw/texture.h"
#include "engine/draw/texture_atlas.h"
#include "engine/draw/texture_streamer.h"
#include "engine/system/log.h"
#include "engine/system/thread_cpu_time.h"

namespace Engine {
namespace {

// Adds the CPU time used during its lifetime to `seconds`.
class Stopwatch {
public:
  explicit Stopwatch(double& seconds) : seconds(seconds), start(ThreadCpuTime()) {}
  ~Stopwatch() { seconds += ThreadCpuTime() - start; }

private:
  double& seconds;
  double start;
};

using Step = Painter::Step;

// The lower bits of the stencil value count the nested masks that contain a pixel. The highest bit marks the holes,
// where nothing is drawn (see Painter::BeginHoles).
constexpr uint32_t maskDepthBits = 0x7f, holeBit = 0x80;

constexpr size_t effectBytes = sizeof(Material::Effect) * Painter::MaxEffects;

std::vector<uint32_t>& PendingDeletes() {
  // Never destroyed, because render targets may still be released on exit.
  static auto& surfaces = *new std::vector<uint32_t>;
  return surfaces;
}

// Returns whether OpenGL renders on the CPU because there is no GPU.
bool IsSoftwareRenderer() { return Graphics::DeviceName().starts_with("llvmpipe"); }

uint32_t Compile(uint32_t kind, const char* switches, const char* source) {
  uint32_t shader = glCreateShader(kind);
  // On a CPU, low-precision numbers are slower than high-precision ones.
  const char* precision = IsSoftwareRenderer() ? "#define lowp highp\n#define mediump highp\n" : "";
  const char* sourceParts[] = {"#version 300 es\n", precision, switches, source};
  glShaderSource(shader, 4, sourceParts, nullptr);
  glCompileShader(shader);
  int isCompiled = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
  if (isCompiled) return shader;
  char message[2000] = "";
  glGetShaderInfoLog(shader, sizeof message, nullptr, message);
  throw Error(fmt::format("Can't compile a shader: {}", message));
}

}  // namespace

struct Graphics::Target {
  uint32_t Surface = 0, Framebuffer = 0, Depth = 0;
  int Width = 0, Height = 0;
};

static std::string GetGlString(GLenum name) {
  const GLubyte* text = glGetString(name);
  return text ? reinterpret_cast<const char*>(text) : "";
}
std::string Graphics::DeviceName() { return GetGlString(GL_RENDERER); }
std::string Graphics::ApiVersion() { return GetGlString(GL_VERSION); }

// On a CPU, blending two mipmap levels takes much longer than reading one. So without a GPU, images only have the
// largest level, which also saves memory.
Graphics::Graphics()
    : mipmapLevels(IsSoftwareRenderer() ? 1 : TextureAtlas::Levels),
      streamer(std::make_unique<TextureStreamer>(mipmapLevels)) {
  TextureAtlas::Instance().EvictAll();  // An earlier Graphics may have stored images, but the new texture is empty.
  // Some drivers treat every window as sRGB by default, which would make all colours too bright.
  constexpr GLenum framebufferSrgb = 0x8db9;
  if (GetGlString(GL_EXTENSIONS).find("GL_EXT_sRGB_write_control") != std::string::npos) glDisable(framebufferSrgb);
  glGenTextures(1, &textureArray);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D_ARRAY, textureArray);
  glTexStorage3D(GL_TEXTURE_2D_ARRAY, mipmapLevels, GL_RGBA8, TextureAtlas::LayerSize, TextureAtlas::LayerSize,
                 TextureAtlas::LayerCount);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, mipmapLevels > 1 ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  glGenFramebuffers(1, &clearFramebuffer);
  plainProgram = MakeProgram("");
  colorsProgram = MakeProgram("#define COLORS\n");
  spatialProgram = MakeProgram("#define COLORS\n#define SPATIAL\n");
  onceProgram = MakeProgram("#define COLORS\n#define ONCE\n");
  maskProgram = MakeProgram("#define MASK\n");
  cutOffLocation = glGetUniformLocation(maskProgram, "cutOff");

  glGenVertexArrays(1, &vertexArray);
  glBindVertexArray(vertexArray);
  uint32_t buffers[3];
  glGenBuffers(3, buffers);
  vertexBuffer = buffers[0];
  indexBuffer = buffers[1];
  effectBuffer = buffers[2];
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
  using GpuVertex = Painter::GpuVertex;
  auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
  glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(GpuVertex), offset(0));
  glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(GpuVertex), offset(offsetof(GpuVertex, U)));
  glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(GpuVertex), offset(offsetof(GpuVertex, Color)));
  glVertexAttribIPointer(3, 4, GL_UNSIGNED_BYTE, sizeof(GpuVertex), offset(offsetof(GpuVertex, Page)));
  for (uint32_t i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
}

Graphics::~Graphics() {
  for (Target& target : targets) {
    glDeleteFramebuffers(1, &target.Framebuffer);
    glDeleteRenderbuffers(1, &target.Depth);
    glDeleteTextures(1, &target.Surface);
  }
  glDeleteTextures(1, &textureArray);
  glDeleteFramebuffers(1, &clearFramebuffer);
  glDeleteTextures(1, &backdropTexture);
  uint32_t buffers[] = {vertexBuffer, indexBuffer, effectBuffer};
  glDeleteBuffers(3, buffers);
  glDeleteVertexArrays(1, &vertexArray);
  for (uint32_t program : {plainProgram, colorsProgram, spatialProgram, onceProgram, layeredProgram, maskProgram})
    glDeleteProgram(program);
}

uint32_t Graphics::MakeProgram(const char* switches) {
  uint32_t program = glCreateProgram();
  uint32_t shaders[] = {Compile(GL_VERTEX_SHADER, switches, vertexShader),
                        Compile(GL_FRAGMENT_SHADER, switches, fragmentShader)};
  for (uint32_t shader : shaders) glAttachShader(program, shader);
  glLinkProgram(program);
  for (uint32_t shader : shaders) glDeleteShader(shader);
  int isLinked = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
  if (!isLinked) throw Error("Can't link the OpenGL shader program.");
  glUseProgram(program);
  glUniform1i(glGetUniformLocation(program, "layers"), 0);
  glUniform1i(glGetUniformLocation(program, "surface"), 1);
  glUniform1i(glGetUniformLocation(program, "backdrop"), 2);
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
  glGenFramebuffers(1, &target.Framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, target.Framebuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target.Surface, 0);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, target.Depth);
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
    throw Error(fmt::format("Can't create a render target of {} x {} pixels.", targetWidth, targetHeight));
  }
  targets.push_back(target);
  return targets.back();
}

void Graphics::SetScreen(int newWidth, int newHeight, bool hasWindow) {
  if (screenSurface) ReleaseSurface(screenSurface);
  screenSurface = hasWindow ? 0 : MakeTarget(newWidth, newHeight).Surface;
  screenWidth = newWidth;
  screenHeight = newHeight;
}

void Graphics::ReleaseSurface(uint32_t surface) { PendingDeletes().push_back(surface); }

void Graphics::BindTarget(Texture* texture) {
  Stopwatch watch(DriverSeconds);
  // First delete the render targets that have been released with ReleaseSurface.
  for (uint32_t surface : PendingDeletes()) {
    auto released = std::find_if(targets.begin(), targets.end(), [&](const Target& t) { return t.Surface == surface; });
    if (released == targets.end()) continue;
    glDeleteFramebuffers(1, &released->Framebuffer);
    glDeleteRenderbuffers(1, &released->Depth);
    glDeleteTextures(1, &released->Surface);
    targets.erase(released);
  }
  PendingDeletes().clear();

  if (texture && !texture->Surface) texture->Surface = MakeTarget(texture->Width, texture->Height).Surface;
  width = texture ? texture->Width : screenWidth;
  height = texture ? texture->Height : screenHeight;
  uint32_t surface = texture ? texture->Surface : screenSurface;
  framebuffer = 0;
  for (const Target& target : targets) {
    if (target.Surface == surface) framebuffer = target.Framebuffer;
  }
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D, 0);  // The texture may be the new target, which must not be read while it is drawn to.
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glViewport(0, 0, width, height);
}

void Graphics::Clear(Color color) {
  Stopwatch watch(DriverSeconds);
  glStencilMask(0xff);
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

// Clears the stencil buffer, which contains the masks. Also clears the unused depth buffer, because the two share
// memory, and clearing only one of them takes much longer.
void Graphics::ClearMasks() {
  Stopwatch watch(DriverSeconds);
  glStencilMask(0xff);
  glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

// Waits until the frame has been drawn. With a window, this isn't necessary, because frames wait for vsync. Without
// one, the software renderer would fall behind, and dozens of frames would pile up in memory.
void Graphics::Finish() {
  Stopwatch watch(DriverSeconds);
  glFinish();
}

// Finds the images that are at least partly inside the render target. The others need no texture memory. Images that
// are drawn at half their size or less are also stored at a smaller size, which makes no visible difference.
void Graphics::FindVisiblePages(const Painter& painter) {
  constexpr uint8_t invisible = 255;
  std::vector<TextureAtlas::Page>& pages = TextureAtlas::Instance().Pages;
  baseMips.assign(pages.size(), invisible);
  // Positions on the render target range from -1 to 1, so its area is 4.
  float targetPixels = float(width) * float(height) / 4;
  for (const Painter::Batch& batch : painter.Batches) {
    for (size_t i = batch.FirstIndex; i < batch.FirstIndex + batch.IndexCount; i += 3) {
      const auto& a = painter.Vertices[painter.Indices[i]];
      // Skip images that aren't in the atlas, and those already needed at full size by another triangle.
      bool isImageDone = a.Page == Painter::NoPage || baseMips[a.Page] == 0;
      bool hasEffect = a.Effect != 0;  // An effect can use a second image.
      if (isImageDone && !hasEffect) continue;
      const auto &b = painter.Vertices[painter.Indices[i + 1]], &c = painter.Vertices[painter.Indices[i + 2]];
      auto [left, right] = std::minmax({a.X, b.X, c.X});
      auto [bottom, top] = std::minmax({a.Y, b.Y, c.Y});
      if (right <= -1 || left >= 1 || top <= -1 || bottom >= 1) continue;
      float drawnArea = std::abs((b.X - a.X) * (c.Y - a.Y) - (c.X - a.X) * (b.Y - a.Y)) * targetPixels;
      if (a.Page != Painter::NoPage) {
        float imageArea = std::abs((b.U - a.U) * (c.V - a.V) - (c.U - a.U) * (b.V - a.V)) *
                          float(TextureAtlas::LayerSize) * float(TextureAtlas::LayerSize);
        uint8_t mip = 0;
        // Each mipmap level has a quarter of the pixels of the previous one.
        while (mip < TextureAtlas::MaxBaseMip && drawnArea * float(4 << (2 * mip)) <= imageArea) ++mip;
        baseMips[a.Page] = std::min(baseMips[a.Page], mip);
      }
      if (!hasEffect) continue;
      const Material::Effect& effect = painter.ImageEffects[batch.FirstEffect + a.Effect - 1].Effect;
      // Move[3] is the page of the second texture, which is always stored at its full size.
      if (effect.HasSecondTexture() && effect.Move[3] >= 0) baseMips[size_t(effect.Move[3])] = 0;
    }
  }
  visiblePages.clear();
  for (size_t page = 0; page < baseMips.size(); ++page) {
    if (baseMips[page] == invisible) continue;
    visiblePages.push_back(int(page));
    pages[page].TargetMip = baseMips[page];
  }
}

void Graphics::CountPixels(const Painter& painter) {
  for (size_t i = 0; i < painter.Indices.size(); i += 3) {
    const Painter::GpuVertex* vertices[3];
    for (size_t corner = 0; corner < 3; ++corner) vertices[corner] = &painter.Vertices[painter.Indices[i + corner]];
    const auto& [a, b, c] = vertices;
    auto [left, right] = std::minmax({a->X, b->X, c->X});
    auto [bottom, top] = std::minmax({a->Y, b->Y, c->Y});
    if (right <= -1 || left >= 1 || top <= -1 || bottom >= 1 || left == right || bottom == top) continue;
    float area = std::abs((b->X - a->X) * (c->Y - a->Y) - (c->X - a->X) * (b->Y - a->Y)) / 2;
    if (!(area > 0)) continue;  // Also skips NaN.
    // Assume that the same fraction of the triangle is visible as of its bounding box.
    float visibleBoundsArea =
        (std::min(right, 1.f) - std::max(left, -1.f)) * (std::min(top, 1.f) - std::max(bottom, -1.f));
    float visibleArea = area * visibleBoundsArea / ((right - left) * (top - bottom));
    PixelsDrawn += double(visibleArea) * width * height / 4;  // The screen has an area of 2 x 2 units.
  }
}

// Allocates texture memory for all visible images, and uploads those that aren't there yet.
void Graphics::UploadImages(const Painter& painter) {
  TextureAtlas& atlas = TextureAtlas::Instance();
  FindVisiblePages(painter);
  bool wasFull = atlas.UnplacedCount > 0;
  atlas.PackPages(visiblePages);
  MaxUnplaced = std::max(MaxUnplaced, atlas.UnplacedCount);
  if (atlas.UnplacedCount > 0 && !wasFull) {
    Log(Severity::Error,
        fmt::format("{} images don't fit into texture memory: the screen shows more than {} layers can contain.",
                    atlas.UnplacedCount, TextureAtlas::LayerCount));
  }
  for (int layer = 0; layer < TextureAtlas::LayerCount; ++layer) {
    if (std::exchange(atlas.NeedsClear[size_t(layer)], false)) ClearLayer(layer);
  }

  PixelsSeen = 0;  // Only for statistics.
  for (int page : visiblePages)
    PixelsSeen += int64_t(atlas.Pages[size_t(page)].Width) * atlas.Pages[size_t(page)].Height;
  // Only keep the images that have to be uploaded. Those without a layer didn't fit into texture memory.
  std::erase_if(visiblePages,
                [&](int page) { return atlas.Pages[size_t(page)].IsUploaded || atlas.Pages[size_t(page)].Layer < 0; });
  if (visiblePages.empty()) return;
  auto start = std::chrono::steady_clock::now();
  glActiveTexture(GL_TEXTURE0);
  int brokenPage = -1;
  streamer->Read(visiblePages, [&](const TextureStreamer::Strip& strip) {
    TextureAtlas::Page& page = atlas.Pages[size_t(strip.Page)];
    page.IsUploaded = true;
    if (strip.Top == 0) ImagesUploaded++;
    if (strip.Failure) {
      if (std::exchange(brokenPage, strip.Page) == strip.Page) return;  // Already reported for another strip.
      RunGuarded("Uploading an image to the graphics card", [&] { std::rethrow_exception(strip.Failure); });
      return;
    }
    for (int level = 0; level < mipmapLevels; ++level) {
      const Pixels& mipmap = strip.Level(level);
      // Each level is half the size of the previous one. The stored image may already be smaller than the original.
      int top = (page.Top >> level) + (strip.Top >> (page.BaseMip + level));
      glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, page.Left >> level, top, page.Layer, mipmap.Width, mipmap.Height, 1,
                      GL_RGBA, GL_UNSIGNED_BYTE, mipmap.Data.data());
      BytesUploaded += int64_t(mipmap.Data.size());
    }
    int cellSize = OpacityRow::CellSize(page.Width, page.Height);
    page.OpacityRows.resize(size_t((page.Height + cellSize - 1) / cellSize));
    std::ranges::copy(strip.OpacityRows, page.OpacityRows.begin() + strip.Top / cellSize);
  });
  UploadSeconds += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Clears a layer of the texture. Otherwise, old content between the images would bleed into their edges.
void Graphics::ClearLayer(int layer) {
  glBindFramebuffer(GL_FRAMEBUFFER, clearFramebuffer);
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glClearColor(0, 0, 0, 0);
  for (int level = 0; level < mipmapLevels; ++level) {
    glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, textureArray, level, layer);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
}

// Uploads the vertices. The painter refers to an image by its index in TextureAtlas::Pages, with texture coordinates
// relative to the image. Replaces both with what the shader needs: the layer that contains the image, and the
// coordinates within this layer.
void Graphics::UploadVertices(const Painter& painter) {
  const std::vector<TextureAtlas::Page>& pages = TextureAtlas::Instance().Pages;
  constexpr float texelSize = 1.f / TextureAtlas::LayerSize;
  vertices = painter.Vertices;
  for (Painter::GpuVertex& vertex : vertices) {
    if (vertex.Page == Painter::NoPage) continue;  // A render target isn't in the atlas.
    const TextureAtlas::Page& page = pages[vertex.Page];
    float scale = 1 / float(1 << page.BaseMip);  // The image may be stored at a smaller size.
    vertex.U = vertex.U * scale + float(page.Left) * texelSize;
    vertex.V = vertex.V * scale + float(page.Top) * texelSize;
    vertex.Page = uint16_t(std::max(page.Layer, 0));
    // If there was no space for the image, hide it by moving all its vertices to one point outside the screen.
    if (page.Layer < 0) vertex.X = vertex.Y = 2;
  }
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof vertices[0]), vertices.data(), GL_STREAM_DRAW);
}

void Graphics::UploadEffects(const Painter::Batch& batch, const Painter& painter) {
  const auto& pages = TextureAtlas::Instance().Pages;
  // Converts an area of an image to the corresponding area of the layer that contains it.
  auto moveToAtlasPosition = [](float* area, const TextureAtlas::Page& page) {
    for (int i = 0; i < 4; ++i) area[i] /= float(1 << page.BaseMip);  // The image may be stored at a smaller size.
    area[0] += float(page.Left) / TextureAtlas::LayerSize;
    area[1] += float(page.Top) / TextureAtlas::LayerSize;
  };
  batchEffects.clear();
  for (size_t i = batch.FirstEffect; i < batch.FirstEffect + batch.EffectCount; ++i) {
    const Painter::ImageEffect& imageEffect = painter.ImageEffects[i];
    Material::Effect& effect = batchEffects.emplace_back(imageEffect.Effect);
    if (imageEffect.Page >= 0) moveToAtlasPosition(effect.Area, pages[size_t(imageEffect.Page)]);
    if (effect.HasSecondTexture() && effect.Move[3] >= 0) {
      const TextureAtlas::Page& secondPage = pages[size_t(effect.Move[3])];
      moveToAtlasPosition(effect.Second, secondPage);
      effect.Move[3] = float(secondPage.Layer);  // The shader needs the layer instead of the page.
    }
  }
  glBindBuffer(GL_UNIFORM_BUFFER, effectBuffer);
  // The buffer must be as large as the shader's array, even if there are fewer effects.
  glBufferData(GL_UNIFORM_BUFFER, effectBytes, nullptr, GL_STREAM_DRAW);
  if (!batchEffects.empty())
    glBufferSubData(GL_UNIFORM_BUFFER, 0, GLsizeiptr(batchEffects.size() * sizeof batchEffects[0]),
                    batchEffects.data());
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, effectBuffer);
}

void Graphics::Draw(const Painter& complete, const Painter& culled) {
  if (complete.Batches.empty()) return;
  Stopwatch watch(DriverSeconds);
  UploadImages(complete);
  if (ShouldCountPixels) CountPixels(culled);
  glBindVertexArray(vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
  UploadVertices(culled);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(culled.Indices.size() * sizeof culled.Indices[0]),
               culled.Indices.data(), GL_STREAM_DRAW);
  glEnable(GL_BLEND);
  glDisable(GL_DEPTH_TEST);

  for (const Painter::Batch& batch : culled.Batches) {
    if (batch.Operation == Step::NoHoles) {  // Not a draw call, but a command to remove all holes.
      glStencilMask(holeBit);
      glClear(GL_STENCIL_BUFFER_BIT);
      continue;
    }
    if (batch.IndexCount == 0) continue;
    SetStencil(batch);
    SetProgram(batch, culled);
    SetBlend(Blend(batch.Blend));
    glDrawElements(GL_TRIANGLES, int(batch.IndexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(size_t(batch.FirstIndex) * sizeof(uint32_t)));
    ++DrawCalls;
  }
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glDisable(GL_STENCIL_TEST);
}

void Graphics::SetStencil(const Painter::Batch& batch) {
  bool isVisible = batch.Operation == Step::Colors || batch.Operation == Step::Once;
  glColorMask(isVisible, isVisible, isVisible, isVisible);
  if (batch.Operation == Step::Colors && batch.MaskDepth == 0 && !batch.IsOutside) return glDisable(GL_STENCIL_TEST);
  glEnable(GL_STENCIL_TEST);

  // Everything except holes is clipped to all open masks. Between BeginOutside and EndOutside, it is also clipped to
  // the area outside the holes.
  uint32_t testedBits = maskDepthBits | (batch.IsOutside ? holeBit : 0);
  uint32_t changedBits = 0, operation = GL_KEEP;
  switch (batch.Operation) {
    case Step::Colors:
    case Step::NoHoles: break;
    case Step::Once:  // Each drawn pixel becomes a hole, so that it isn't drawn again.
      testedBits |= holeBit;
      changedBits = holeBit;
      operation = GL_INVERT;
      break;
    case Step::Mask:
      changedBits = maskDepthBits;
      operation = GL_INCR;
      break;
    case Step::Unmask:
      changedBits = maskDepthBits;
      operation = GL_DECR;
      break;
    case Step::Holes:
      changedBits = holeBit;
      operation = GL_REPLACE;
      break;
  }
  if (batch.Operation == Step::Holes) glStencilFunc(GL_ALWAYS, holeBit, holeBit);
  else glStencilFunc(GL_EQUAL, batch.MaskDepth, testedBits);
  glStencilMask(changedBits);
  glStencilOp(GL_KEEP, GL_KEEP, operation);
}

void Graphics::SetProgram(const Painter::Batch& batch, const Painter& painter) {
  if (batch.Surface) {
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, batch.Surface);
  }
  if (batch.Operation != Step::Colors && batch.Operation != Step::Once) {
    glUseProgram(maskProgram);
    glUniform1f(cutOffLocation, batch.CutOff);
    return;
  }
  if (batch.Kind == Material::Kind::Plain && batch.Operation == Step::Colors) {
    glUseProgram(plainProgram);
    return;
  }

  UploadEffects(batch, painter);
  if (!batch.LayerMode) {
    if (batch.Operation == Step::Once) glUseProgram(onceProgram);
    else glUseProgram(batch.Kind == Material::Kind::Colors ? colorsProgram : spatialProgram);
    return;
  }

  if (!layeredProgram) {  // Rarely used, so created lazily.
    layeredProgram = MakeProgram("#define COLORS\n#define SPATIAL\n#define LAYERED\n");
    layerModeLocation = glGetUniformLocation(layeredProgram, "mode");
    glGenTextures(1, &backdropTexture);
  }
  glUseProgram(layeredProgram);
  glUniform1i(layerModeLocation, batch.LayerMode);
  glActiveTexture(GL_TEXTURE2);
  glBindTexture(GL_TEXTURE_2D, backdropTexture);
  // A window's framebuffer has no alpha. It may be marked as sRGB, in which case it can only be copied into an existing
  // texture.
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, width, height, 0, GL_RGB, GL_UNSIGNED_BYTE, nullptr);
  glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, width, height);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
}

void Graphics::SetBlend(Blend blend) {
  glBlendEquationSeparate(GL_FUNC_ADD, GL_FUNC_ADD);
  switch (blend) {
    case Blend::Alpha:
    // The painter draws additive images with an alpha of 0, so they need no blend function of their own.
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
  Pixels upright(width, height), upsideDown(width, height);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, upsideDown.Data.data());
  for (int y = 0; y < height; ++y) {
    std::copy_n(upsideDown.At(0, height - 1 - y), size_t(width) * 4, upright.At(0, y));
  }
  // Convert the colours from premultiplied to straight alpha.
  for (size_t i = 0; i < upright.Data.size(); i += 4) {
    unsigned alpha = upright.Data[i + 3];
    if (alpha == 0 || alpha == 255) continue;
    for (size_t channel = 0; channel < 3; ++channel)
      upright.Data[i + channel] = uint8_t(std::min(255u, upright.Data[i + channel] * 255u / alpha));
  }
  return upright;
}

}  // namespace Engine
