/*
 * Records opened scenes and windows. Window calls affect only the newest session, so a scene has
 * to be recorded before its windows.
 */
#include "ui/ui_state.h"

#include <algorithm>

namespace Lib::Ui {

void UiState::OnSceneOpen(const std::string& name, const std::any& data, bool withTransition) {
  sessions.push_back({name, data, withTransition, {}});
  if (sessions.size() > 2) sessions.erase(sessions.begin());  // Keep only the current and the previous scene.
}

void UiState::OnWindowOpen(const std::string& name, const std::any& param, const WindowOptions& options) {
  // Windows opened before the first scene aren't recorded.
  if (!sessions.empty()) sessions.back().Windows.push_back({name, param, options});
}

void UiState::OnWindowClose(const std::string& name) {
  if (sessions.empty()) return;
  auto& windows = sessions.back().Windows;
  // If a name occurs twice, this finds the entry opened first.
  auto closedWindow = std::ranges::find(windows, name, &Window::Name);
  if (closedWindow != windows.end()) windows.erase(closedWindow);
}

}  // namespace Lib::Ui
