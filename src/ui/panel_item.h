#pragma once

#include <any>

#include "engine/core/coroutine.h"
#include "ui/controller.h"

namespace Lib::Ui {

// The part of a list item that exists only while the item is on the screen.
class PanelDynamicContent : public Engine::Component {
public:
  void Load(std::any data);
  void Release();

protected:
  virtual Engine::Coroutine LoadCoroutine(std::any data) = 0;
  virtual void OnRelease() {}

private:
  Engine::CoroutineHandle loading;
};

// An item in a long list. Loads its dynamic content only while it is on the screen.
class PanelItem : public Controller {
public:
  void Load();
  void Release();
  void Created() override { dynamicContent = Owner()->FindInChildren<PanelDynamicContent>(Engine::Include::Inactive); }

protected:
  std::any data;

private:
  Ref<PanelDynamicContent> dynamicContent;
  bool isLoaded = false;
};

}  // namespace Lib::Ui
