#pragma once

#include <memory>
#include <string>

#include "data/data.h"

namespace Server {

using namespace App;

// The game database that this server plays by, and the text of it that the players download.
class World {
public:
  World(const std::string& file, std::string databaseKey);

  // Pretends that the document has another version, as after an update. The players load it anew.
  void OverrideVersion(const std::string& version);

  std::string Text;
  std::shared_ptr<const Db::Data> Data;

private:
  void Load(std::string text);
  std::string databaseKey;
};

}  // namespace Server
