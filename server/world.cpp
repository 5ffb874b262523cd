#include "server/world.h"

#include <fstream>
#include <sstream>

namespace Server {

World::World(std::string file, std::string databaseKey) : databaseKey(std::move(databaseKey)) {
  std::ifstream stream(file, std::ios::binary);
  std::ostringstream text;
  if (!stream || !(text << stream.rdbuf())) throw Error("The world document " + file + " can't be read");
  Load(std::move(text).str());
}

void World::Announce(const std::string& version) {
  Json document = Json::Parse(Text, "world document");
  document.Set("Version", version);
  Load(document.Write());
}

void World::Load(std::string text) {
  Db::JSONDataFactory factory;
  if (!databaseKey.empty()) factory.Id = databaseKey;
  Data = factory.Create(text);
  if (Data->Version.empty()) throw Error("The world document has no Version, by which players know whether theirs is the current one");
  Text = std::move(text);
}

}  // namespace Server
