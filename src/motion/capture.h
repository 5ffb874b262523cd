#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/collider.h"
#include "engine/draw/camera.h"
#include "engine/draw/pixels.h"
#include "engine/draw/sprite_renderer.h"

// Photographs of the game's own scene.
namespace Lib::Vis {

Engine::Pixels RenderToPixels(Engine::Camera& camera, int width, int height);  // All that it sees.

// An object with all that hangs on it, and nothing else: behind it the photograph is transparent.
struct CaptureSettings {
  Ref<Engine::BoxCollider> ViewPort;  // What of the world is on it. None is the whole screen.
  int TexWidth = 256;
  int TexHeight = 256;
  bool KeepAspect = false;  // Then the height follows from ViewPort.
  FIELDS(Named("Viewport", ViewPort), TexWidth, TexHeight, KeepAspect)
};
Engine::Pixels RenderToPixels(Engine::Object& object, const CaptureSettings& frame, Ref<Engine::Camera> from = nullptr);

}  // namespace Lib::Vis

namespace App::Vis {

// Turns a part of the scene into a picture.
class Ren2Tex final : public Engine::Component {
public:
  Ref<Engine::Object> Go;   // The part.
  Ref<Engine::Camera> Cam;  // From where it is seen without a Viewport; none stands right before it.
  Lib::Vis::CaptureSettings Frame;
  Ref<Engine::SpriteRenderer> SpriteRen;  // Shows it, if there is one.
  FIELDS(Go, Cam, Frame, SpriteRen)

  std::unique_ptr<Engine::Sprite> Take() const;  // None without a part.
  void Render();

private:
  std::unique_ptr<Engine::Sprite> shown;
};

}  // namespace App::Vis

namespace Lib::Vis {

// Films what one camera sees: "FOLDER/1234_0 shot.png" and so on, always some seconds at once. Meanwhile time goes by
// the film's rate.
class Camera2Texture final : public Engine::Component {
public:
  int FrameRate = 25;
  FIELDS(FrameRate)

  using OnSave = std::function<void(int index, int count)>;
  // Does nothing while it films already.
  void Capture(std::string folder, Ref<Engine::Camera> camera, float saveInterval, OnSave onSave = {});
  void Stop();
  bool Capturing() const { return camera != nullptr; }
  void Destroyed() override { Stop(); }

private:
  void CaptureFrame();
  void Save();

  Ref<Engine::Camera> camera;
  std::string folder;
  float saveInterval = 0, sinceSave = 0;
  OnSave onSave;
  int savedCaptureFramerate = 0;
  std::vector<Engine::Pixels> frames;
};

}  // namespace Lib::Vis
