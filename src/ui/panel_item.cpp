/*
 * Starts and stops the loading of an item's content, ignoring repeated Load calls until Release.
 */
#include "ui/panel_item.h"

#include "framework/scene_objects.h"

namespace Lib::Ui {

void PanelDynamicContent::Load(std::any data) { loading = Engine::Run(this, LoadCoroutine(std::move(data))); }

void PanelDynamicContent::Release() {
  // Stopped first, so that the coroutine can't add children after the cleanup.
  loading.Stop();
  Kelvar::DestroyChildren(*Owner());
  OnRelease();
}

void PanelItem::Load() {
  if (!dynamicContent || isLoaded) return;
  isLoaded = true;
  dynamicContent->Load(data);
}
void PanelItem::Release() {
  isLoaded = false;
  if (dynamicContent) dynamicContent->Release();
}

}  // namespace Lib::Ui
