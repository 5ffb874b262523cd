/*
 * Reads the game database from a text document and keeps both forms in step: construction and a
 * version change go through the same Load.
 */
#include "server/world.h"

#include "base/files.h"

namespace Server {

World::World(const std::string& file, std::string databaseKey) : databaseKey(std::move(databaseKey)) {
  Load(IOUtils::LoadText(file));
}

void World::OverrideVersion(const std::string& version) {
  Json document = Json::Parse(Text, "world document");
  document.Set("Version", version);
  Load(document.Write());
}

void World::Load(std::string text) {
  Db::JSONDataFactory factory;
  if (!databaseKey.empty()) factory.Id = databaseKey;  // Replaces the document's default signing key.
  Data = factory.Create(text);
  if (Data->Version.empty())
    throw Error("The world document has no Version. Games need it to check whether their copy is up to date.");
  // Text is replaced only after the parse and the version check have succeeded.
  Text = std::move(text);
}

}  // namespace Server
