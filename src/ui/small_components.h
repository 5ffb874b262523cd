#pragma once

#include <any>
#include <optional>

#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "engine/core/routine.h"
#include "engine/draw/camera.h"
#include "ui/controller.h"

// Small things that templates put on their objects.
namespace Lib::Ui {

// For what there is no room for on very wide screens.
class HideOnUltrawide final : public Engine::Component {
public:
  void Started() override;
};

// Shows its object only while one of the server's features is on, or only while it is off. It asks once.
class ExperimentActivator final : public Engine::Component {
public:
  std::string ExperimentName;
  bool ActiveIfPassed = true;
  FIELDS(Required(ExperimentName), ActiveIfPassed)
  void Created() override;
};

// The <link>s of the text on its object open in the browser.
class OpenHyperlinks final : public Engine::Component, public Engine::PressTarget {
public:
  void OnPointerDown(const Engine::PointerEvent& event) override;
};

// As large as one of its children, with a margin.
class ChildContentSizeFitter final : public Engine::Component {
public:
  Ref<Engine::Rectangle> Child;
  bool Horizontal = false;
  bool Vertical = false;
  float HorizontalOffset = 0;
  float VerticalOffset = 0;
  FIELDS(Required(Child), Horizontal, Vertical, HorizontalOffset, VerticalOffset)
  void Late() override;
};

// Gives a flat camera depth for a while, such as for a chest that turns, without changing how large things are.
class Ortho2Persp final : public Engine::Component {
public:
  Ref<Engine::Camera> Camera;
  FIELDS(Camera)
  void SwitchToPerspective();
  void SwitchToOrtho();
  static float GetFieldOfView(float orthoSize, float distanceFromOrigin);
};

// As large as the screen has pixels.
class ScreenStretcher final : public Engine::Component {
public:
  void Created() override;
};

// What an item of a list shows only while it is on the screen.
class PanelDynamicContent : public Engine::Component {
public:
  void Load(std::any data);
  void Release();

protected:
  virtual Engine::Routine LoadCoroutine(std::any data) = 0;
  virtual void OnRelease() {}

private:
  Engine::RoutineHandle loading;
};

class PanelItem : public Controller {
public:
  void Load();
  void Release();
  void Created() override { dynamicContent = Owner()->GetBelow<PanelDynamicContent>(Engine::Look::AtAll); }

protected:
  std::any data;

private:
  Ref<PanelDynamicContent> dynamicContent;
  bool isLoaded = false;
};

// Which letters stand in for others in a language that those don't have: content/Fonts/LanguageFontOverrider.json.
class LanguageFontOverrider final : public Engine::Asset {
public:
  using Fonts = Lib::DbDictionary<std::string, std::string>;  // From the usual one to the other.
  Lib::DbDictionary<std::string, Fonts> Languages;
  FIELDS(Languages)

  static std::string FontFor(std::string_view language, std::string_view font);  // Mostly the same one.
};

// How far apart the lines of texts stand, by a name: content/Fonts/FontSettings.json.
class FontSettings final : public Engine::Asset {
public:
  struct Settings {
    std::string Name;
    float LineSpacing = 1;
    FIELDS(Name, LineSpacing)
  };
  std::vector<Settings> List;
  FIELDS(List)

  static std::optional<Settings> GetFontSettings(std::string_view name);
};

}  // namespace Lib::Ui
