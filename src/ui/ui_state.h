#pragma once

#include <any>
#include <string>
#include <vector>

#include "ui/window_manager.h"

namespace Lib::Ui {

// Stores the current and the previous scene, each with its open windows, so that the game can return to them.
class UiState {
public:
  struct Window {
    std::string Name;
    std::any Param;
    WindowOptions Options;
  };
  struct SceneSession {
    std::string Scene;
    std::any Data;
    bool WithTransition = false;
    std::vector<Window> Windows;
  };

  void OnSceneOpen(const std::string& name, const std::any& data, bool withTransition);
  void OnWindowOpen(const std::string& name, const std::any& param, const WindowOptions& options);
  void OnWindowClose(const std::string& name);

  const SceneSession* CurrentSceneSession() const { return sessions.empty() ? nullptr : &sessions.back(); }
  const SceneSession* PreviousSceneSession() const { return sessions.size() < 2 ? nullptr : &sessions.front(); }

private:
  std::vector<SceneSession> sessions;
};

}  // namespace Lib::Ui
