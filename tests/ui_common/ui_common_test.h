/*
 * Starts a world in which tests can build components from JSON, click buttons and read labels by
 * name.
 */
#pragma once

#include "../ui/ui_test.h"
#include "engine/system/settings.h"
#include "res/text_manager.h"
#include "ui_common/register.h"

// Provides the shared components of screens, with the game's English texts.
struct UiCommonTest : UiTest {
  UiCommonTest() {
    App::Ui::RegisterUiCommon(world);
    Start();
    texts.Init("English", "English", {});
    ui->Context.TextManager = &texts;
    ui->Context.DataSaver = &settings;
  }
  Ref<Engine::Object> Make(const std::string& text) {
    // Each object gets its own path, such as "Prefabs/Test/Made1", so that a template loaded
    // earlier is not used for it.
    std::string path = "Prefabs/Test/Made" + std::to_string(++made);
    world.Assets.AddText(path + ".json", text);
    Ref<Engine::Object> object = Engine::Instantiate(world.Templates.Load(path), ui->SceneCanvas->BottomPanel);
    Frames(1);
    return object;
  }
  template <class T>
  Ref<T> Make(const std::string& text) {
    // The component has to be on the root object of the JSON, not on a child.
    return Make(text)->Get<T>();
  }
  void Click(std::string_view button) { world.Find(button)->Get<Engine::Button>()->Click(); }
  std::string TextOf(std::string_view label) { return world.Find(label)->Get<Engine::Label>()->Text(); }
  // Find does not return inactive objects, so a hidden object counts as missing.
  bool IsVisible(std::string_view object) { return bool(world.Find(object)); }

  Lib::Res::TextManager texts{world.Assets, folder};
  Engine::Settings settings{folder};
  int made = 0;
};
