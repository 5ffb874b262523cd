#pragma once

#include <memory>
#include <string>

#include "data/data.h"

namespace Server {

using namespace App;

// The server's game database, and the world document that it was read from. Players download this document.
class World {
public:
  World(const std::string& file, std::string databaseKey);

  // For tests: changes the version of the world document, as an update would. Players then download it again.
  void OverrideVersion(const std::string& version);

  std::string Text;
  std::shared_ptr<const Db::Data> Data;

private:
  void Load(std::string text);
  std::string databaseKey;
};

}  // namespace Server
