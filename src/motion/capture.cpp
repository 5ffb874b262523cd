/*
 * Renders cameras or single objects into pixel images, and records a camera's view as numbered PNG
 * files. The object version of RenderToPixels sets up a temporary camera and then uses the camera
 * version, as do Camera2Texture and, through the object version, Ren2Tex. Camera2Texture hooks
 * into the end of each draw between Capture and Stop, and collects frames in memory until Save
 * writes them as a batch.
 */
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
  Engine::SceneRenderer* renderer = Engine::SceneRenderer::Current();
  if (!renderer) return {width, height};
  std::unique_ptr<Engine::Texture> target = Engine::Texture::MakeTarget("photo", width, height);
  // The texture is freed when this function returns, so the camera must get its previous target
  // back before that.
  Ref<Engine::Texture> previousTarget = std::exchange(camera.Target, target.get());
  camera.Render();
  camera.Target = previousTarget;
  return renderer->Read(target.get());
}

using OriginalLayers = std::vector<std::pair<Object*, int>>;

// Changes the layer of an object and its descendants, and adds their previous layers to `originalLayers`.
static void MoveToLayer(Object& object, int layer, OriginalLayers& originalLayers) {
  // Keeps raw pointers, so the objects must stay alive until their layers are restored.
  originalLayers.emplace_back(&object, std::exchange(object.Layer, layer));
  for (Object* child : object.RawChildren()) MoveToLayer(*child, layer, originalLayers);
}

Pixels RenderToPixels(Object& object, const CaptureSettings& settings, Ref<Camera> viewCamera) {
  constexpr float cameraDistance = 1000;  // Far enough to be in front of all parts of the object.
  Ref<Object> cameraObject = Object::New("Ren2TextCamera");
  cameraObject->SetPosition(object.Position() - Vector3(0, 0, cameraDistance));
  Ref<Camera> camera = cameraObject->Add<Camera>();
  if (viewCamera) Utils::CopyComponent(*viewCamera, *cameraObject);
  if (viewCamera) cameraObject->SetPosition(viewCamera->Owner()->Position());
  int width = camera->PixelWidth(), height = camera->PixelHeight();
  // The viewport overrides the position and projection set above, so that the picture shows
  // exactly its bounds.
  if (settings.ViewPort) {
    Rect view = settings.ViewPort->WorldBounds();
    cameraObject->SetPosition({view.Center().x, view.Center().y, object.Position().z - cameraDistance});
    // Size is half of the visible height. A 4 x 2 viewport gets a Size of 1, and with KeepAspect
    // and a TexWidth of 512, the height is 256.
    camera->Size = view.height / 2;
    camera->FieldOfView = 0;  // Orthographic.
    camera->AspectRatio = view.width / view.height;
    width = settings.TexWidth;
    height = settings.KeepAspect ? int(float(width) * view.height / view.width) : settings.TexHeight;
  }
  camera->Clear = Camera::Fill::Color;
  camera->Background = {0, 0, 0, 0};
  int captureLayer = Engine::LayerIndex("Ren2Tex");  // Contains only the object, so the camera sees nothing else.
  camera->SetMask(1u << captureLayer);

  OriginalLayers originalLayers;
  MoveToLayer(object, captureLayer, originalLayers);
  Pixels pixels = RenderToPixels(*camera, width, height);
  // Each part may have had a different layer, so restore them one by one.
  for (auto [part, layer] : originalLayers) part->Layer = layer;
  cameraObject->DestroyNow();
  return pixels;
}

void Camera2Texture::Capture(std::string newFolder, Ref<Camera> newCamera, float newSaveInterval, OnSave newOnSave) {
  // A second call during a recording is ignored. The folder name must not be empty, because Stop
  // takes an empty one to mean that nothing is being recorded.
  if (Capturing() || !newCamera) return;
  IOUtils::CreateFolder(newFolder);
  folder = std::move(newFolder);
  camera = newCamera;
  saveInterval = newSaveInterval;
  timeSinceSave = 0;
  onSave = std::move(newOnSave);
  savedCaptureFramerate = std::exchange(Engine::Time.CaptureRate, FrameRate);
  Engine::World::Current().AfterDraw.Add<&Camera2Texture::CaptureFrame>(this);
}

void Camera2Texture::CaptureFrame() {
  // The camera can disappear during a recording. Stop then still saves the frames collected so
  // far.
  if (!camera) return Stop();
  frames.push_back(RenderToPixels(*camera, Engine::Screen.Width, Engine::Screen.Height));
  timeSinceSave += Engine::Time.Step;
  // With steps of 0.25 and an interval of 1, each batch has 4 frames. A longer interval keeps more
  // uncompressed images in memory.
  if (timeSinceSave >= saveInterval) Save();
}

void Camera2Texture::Save() {
  timeSinceSave = 0;
  std::vector<Pixels> batch = std::exchange(frames, {});
  for (size_t i = 0; i < batch.size(); i++) {
    if (onSave) onSave(int(i), int(batch.size()));
    // Time.Frame is the frame of the save and is the same for the whole batch, so the index keeps
    // the names distinct, as in "120_0 shot.png" and "120_1 shot.png".
    IOUtils::Save(Engine::EncodePng(batch[i]), fmt::format("{}/{}_{} shot.png", folder, Engine::Time.Frame, i));
  }
}

void Camera2Texture::Stop() {
  if (folder.empty()) return;  // Not capturing.
  Engine::World::Current().AfterDraw.Remove<&Camera2Texture::CaptureFrame>(this);
  Engine::Time.CaptureRate = savedCaptureFramerate;
  camera = nullptr;
  // Writes the remaining frames, and needs the folder name, so the folder is cleared only
  // afterwards.
  Save();
  folder.clear();
}

}  // namespace Lib::Vis

namespace App::Vis {

std::unique_ptr<Engine::Sprite> Ren2Tex::Take() const {
  return Go ? Engine::Sprite::Make("photo", RenderToPixels(*Go, Frame, Cam)) : nullptr;
}

void Ren2Tex::Render() {
  std::unique_ptr<Engine::Sprite> newImage = Take();
  if (!newImage) return;
  // Switch the renderer to the new sprite first, because the assignment to `image` destroys the
  // old one. Moving the pointer doesn't move the sprite, so the renderer's reference stays valid.
  if (SpriteRen) SpriteRen->Sprite = newImage.get();
  image = std::move(newImage);
}

}  // namespace App::Vis
