#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/collider.h"
#include "engine/draw/camera.h"
#include "engine/draw/pixels.h"
#include "engine/draw/sprite_renderer.h"

// Renders parts of the scene to images.
namespace Lib::Vis {

// Renders the camera's whole view.
Engine::Pixels RenderToPixels(Engine::Camera& camera, int width, int height);

// Settings for rendering a single object with its children on a transparent background.
struct CaptureSettings {
  // The area of the world to render. If null, the camera's whole view is rendered and the other settings are ignored.
  Ref<Engine::BoxCollider> ViewPort;
  int TexWidth = 256;
  int TexHeight = 256;
  bool KeepAspect = false;  // If true, the height is computed from ViewPort's aspect ratio, and TexHeight is ignored.
  FIELDS(Named("Viewport", ViewPort), TexWidth, TexHeight, KeepAspect)
};
Engine::Pixels RenderToPixels(Engine::Object& object, const CaptureSettings& settings,
                              Ref<Engine::Camera> viewCamera = nullptr);

}  // namespace Lib::Vis

namespace App::Vis {

// Renders an object to an image.
class Ren2Tex final : public Engine::Component {
public:
  Ref<Engine::Object> Go;  // The object to render.
  // Defines the view if `Frame` has no ViewPort. If null, a camera in front of the object is used.
  Ref<Engine::Camera> Cam;
  Lib::Vis::CaptureSettings Frame;
  Ref<Engine::SpriteRenderer> SpriteRen;  // Shows the image. Can be null.
  FIELDS(Go, Cam, Frame, SpriteRen)

  std::unique_ptr<Engine::Sprite> Take() const;  // Returns null if `Go` is null.
  void Render();

private:
  std::unique_ptr<Engine::Sprite> image;
};

}  // namespace App::Vis

namespace Lib::Vis {

// Records a camera's view as a sequence of images and saves them in batches. For example, "1234_0 shot.png" is the
// first image of the batch that was saved in frame 1234. During a recording, each rendered frame advances the game time
// by exactly 1 / FrameRate seconds.
class Camera2Texture final : public Engine::Component {
public:
  int FrameRate = 25;
  FIELDS(FrameRate)

  using OnSave = std::function<void(int index, int count)>;
  // Starts a recording and saves the new images every `saveInterval` seconds. Does nothing if `camera` is null or a
  // recording is already running.
  void Capture(std::string folder, Ref<Engine::Camera> camera, float saveInterval, OnSave onSave = {});
  void Stop();
  bool Capturing() const { return camera != nullptr; }
  void Destroyed() override { Stop(); }

private:
  void CaptureFrame();
  void Save();

  Ref<Engine::Camera> camera;
  std::string folder;
  float saveInterval = 0, timeSinceSave = 0;
  OnSave onSave;
  int savedCaptureFramerate = 0;
  std::vector<Engine::Pixels> frames;
};

}  // namespace Lib::Vis
