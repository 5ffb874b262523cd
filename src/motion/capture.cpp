#include "motion/capture.h"

#include <fmt/format.h>

#include <cmath>
#include <utility>

#include "base/files.h"
#include "engine/core/layers.h"
#include "engine/core/world.h"
#include "engine/draw/scene_renderer.h"
#include "motion/visual_utils.h"

namespace Lib::Vis {

using Engine::Camera;
using Engine::Object;
using Engine::Pixels;

Pixels RenderToPixels(Camera& camera, int width, int height) {
  Engine::SceneRenderer* stage = Engine::SceneRenderer::Current();
  if (!stage) return {width, height};
  std::unique_ptr<Engine::Texture> target = Engine::Texture::MakeTarget("photo", width, height);
  Ref<Engine::Texture> before = std::exchange(camera.Target, target.get());
  camera.Render();
  camera.Target = before;
  return stage->Read(target.get());
}

Pixels RenderToPixels(Object& object, const CaptureSettings& frame, Ref<Camera> from) {
  Ref<Object> eye = Object::New("Ren2TextCamera");
  eye->SetPosition(object.Position() - Vector3(0, 0, 1000));
  Ref<Camera> camera = eye->Add<Camera>();
  if (from) Utils::CopyComponent(*from, *eye);
  if (from) eye->SetPosition(from->Owner()->Position());
  int width = camera->PixelWidth(), height = camera->PixelHeight();
  if (frame.ViewPort) {
    Rect view = frame.ViewPort->WorldBounds();
    eye->SetPosition({view.Center().x, view.Center().y, object.Position().z - 1000});
    camera->Size = view.height / 2;
    camera->FieldOfView = 0;
    camera->AspectRatio = view.width / view.height;
    width = frame.TexWidth;
    height = frame.KeepAspect ? int(float(width) * view.height / view.width) : frame.TexHeight;
  }
  camera->Clear = Camera::Fill::Color;
  camera->Background = {0, 0, 0, 0};
  int alone = Engine::LayerIndex("Ren2Tex");
  camera->SetMask(1u << alone);

  std::vector<std::pair<Object*, int>> layers;
  auto move = [&](auto& self, Object& part) -> void {
    layers.emplace_back(&part, std::exchange(part.Layer, alone));
    for (Object* child : part.RawChildren()) self(self, *child);
  };
  move(move, object);
  Pixels photo = RenderToPixels(*camera, width, height);
  for (auto [part, layer] : layers) part->Layer = layer;
  eye->DestroyNow();
  return photo;
}

void Camera2Texture::Capture(std::string into, Ref<Camera> what, float interval, OnSave saved) {
  if (Capturing() || !what) return;
  IOUtils::CreateFolder(into);
  folder = std::move(into);
  camera = what;
  saveInterval = interval;
  sinceSave = 0;
  onSave = std::move(saved);
  savedCaptureFramerate = std::exchange(Engine::Time.CaptureRate, FrameRate);
  Engine::World::Current().AfterDraw.Add<&Camera2Texture::CaptureFrame>(this);
}

void Camera2Texture::CaptureFrame() {
  if (!camera) return Stop();
  frames.push_back(RenderToPixels(*camera, Engine::Screen.Width, Engine::Screen.Height));
  sinceSave += Engine::Time.Step;
  if (sinceSave >= saveInterval) Save();
}

void Camera2Texture::Save() {
  sinceSave = 0;
  std::vector<Pixels> batch = std::exchange(frames, {});
  for (size_t i = 0; i < batch.size(); i++) {
    if (onSave) onSave(int(i), int(batch.size()));
    IOUtils::Save(Engine::EncodePng(batch[i]), fmt::format("{}/{}_{} shot.png", folder, Engine::Time.Frame, i));
  }
}

void Camera2Texture::Stop() {
  if (folder.empty()) return;
  Engine::World::Current().AfterDraw.Remove<&Camera2Texture::CaptureFrame>(this);
  Engine::Time.CaptureRate = savedCaptureFramerate;
  camera = nullptr;
  Save();
  folder.clear();
}

}  // namespace Lib::Vis

namespace App::Vis {

std::unique_ptr<Engine::Sprite> Ren2Tex::Take() const {
  return Go ? Engine::Sprite::Make("photo", RenderToPixels(*Go, Frame, Cam)) : nullptr;
}

void Ren2Tex::Render() {
  std::unique_ptr<Engine::Sprite> taken = Take();
  if (!taken) return;
  if (SpriteRen) SpriteRen->Sprite = taken.get();
  shown = std::move(taken);
}

}  // namespace App::Vis
