#pragma once

#include <string>

#include "engine/core/object.h"
#include "figure/paths.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App::Vis {

// Creates summoners for the UI, from the same templates as in battles. They wear the clothes defined by the template.
// To change their clothes, use their CustomVisualDataContainer.
class IUiBattleFactory : public Tracked {
public:
  struct Config {
    std::string UnitPath = Paths::UnitPrototypeDir;
    std::string CharPath = Paths::CharacterPrototypeDir;
  };
  virtual ~IUiBattleFactory() = default;
  virtual const Config& GetCfg() const = 0;
  // Throws an Error if there is no such summoner.
  virtual Ref<Engine::Object> CreateCharacter(const std::string& definitionId) = 0;
};

class UiBattleFactory final : public IUiBattleFactory {
public:
  UiBattleFactory(Config config, Lib::Ui::UiContext& context) : Cfg(std::move(config)), Context(context) {}
  const Config& GetCfg() const override { return Cfg; }
  Ref<Engine::Object> CreateCharacter(const std::string& definitionId) override;

  Config Cfg;
  Lib::Ui::UiContext& Context;
};

}  // namespace App::Vis
