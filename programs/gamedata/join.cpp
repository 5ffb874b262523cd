#include "join.h"

#include <algorithm>
#include <map>

#include "base/files.h"

namespace {

struct Part {
  JsonView value;
  const std::string* file;
};

// Merges the parts of a value that several files define: concatenates lists, and merges the members of objects. `path`
// is the position in the document, for error messages.
Json JoinParts(const std::vector<Part>& parts, const std::string& path) {
  if (parts.size() == 1) return Json(parts[0].value);
  bool areLists = std::ranges::all_of(parts, [](const Part& part) { return part.value.IsList(); });
  bool areObjects = std::ranges::all_of(parts, [](const Part& part) { return part.value.IsObject(); });
  if (areLists) {
    Json joined = Json::List();
    for (const Part& part : parts) {
      for (auto [unusedKey, item] : part.value) joined.Add(Json(item));
    }
    return joined;
  }
  if (!areObjects) throw Error(path + " is defined in " + *parts[0].file + " and again in " + *parts[1].file);

  std::vector<std::string_view> names;
  std::map<std::string_view, std::vector<Part>> members;
  for (const Part& part : parts) {
    for (auto [name, value] : part.value) {
      std::vector<Part>& membersOfName = members[name];
      if (membersOfName.empty()) names.push_back(name);
      membersOfName.push_back({value, part.file});
    }
  }
  Json joined = Json::Object();
  for (std::string_view name : names)
    joined.Set(name, JoinParts(members[name], path + (path.empty() ? "" : ".") + std::string(name)));
  return joined;
}

}  // namespace

Json ReadJoinedJson(const std::string& folder) {
  std::vector<std::string> files = IOUtils::GetFilesInFolder(folder);
  std::erase_if(files, [](const std::string& file) { return !file.ends_with(".json"); });
  if (files.empty()) throw Error("There is no .json file in " + folder);
  std::vector<Json> documents;  // Filled before the first part is created, because the parts refer to these documents.
  std::vector<Part> parts;
  for (const std::string& file : files) documents.push_back(Json::Parse(IOUtils::LoadText(file), file));
  for (size_t i = 0; i < files.size(); i++) parts.push_back({documents[i], &files[i]});
  return JoinParts(parts, "");
}
