#pragma once

#include <string>
#include <utility>

#include "ui/ui_manager.h"

namespace App::Map {

// No finger counts as long as one of these stands. A routine that is cut short takes it along.
class Busy {
public:
  explicit Busy(std::string owner) : owner(std::move(owner)) {
    Lib::Ui::UiManager::Current()->ShowNetActionLoading(true, this->owner);
  }
  Busy(const Busy&) = delete;
  ~Busy() {
    if (Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current()) ui->HideNetActionLoading(owner);
  }

private:
  std::string owner;
};

}  // namespace App::Map
