#include "data/ab_db_mapping.h"

#include <string_view>

#include "base/logging.h"

namespace App::Db {

namespace {

using Redirects = std::map<std::string, std::string>;  // Maps each member's name to that of the member to read instead.

// Redirects members of all records that match a path such as "Missions/*".
class RecordRedirector {
public:
  explicit RecordRedirector(const Redirects& redirects) : redirects(redirects) {}

  Json Apply(JsonView json, std::string_view path) {
    if (path.empty()) return json.IsObject() ? Redirect(json) : Json(json);
    size_t stepEnd = path.find('/');
    std::string_view step = path.substr(0, stepEnd);
    std::string_view rest = stepEnd == path.npos ? "" : path.substr(stepEnd + 1);
    Json changed(json);
    if (step != "*") {
      if (!json[step].IsNull()) changed.Set(step, Apply(json[step], rest));
    } else if (json.IsObject()) {
      for (auto [key, entry] : json) changed.Set(key, Apply(entry, rest));
    } else if (json.IsList()) {
      changed = Json::List();
      for (auto [_, item] : json) changed.Add(Apply(item, rest));
    }
    return changed;
  }

  bool HasFoundRecord = false;

private:
  Json Redirect(JsonView record) {
    HasFoundRecord = true;
    Json changed(record);
    for (const auto& [member, source] : redirects) {
      if (record[source].IsAbsent()) changed.Remove(member);
      else changed.Set(member, Json(record[source]));
    }
    return changed;
  }

  const Redirects& redirects;
};

}  // namespace

Json ApplyABDbMapping(JsonView worldDocument, const ABDbMapping& mapping) {
  // All members of a record are redirected at once, so that two members can be swapped. The map is sorted, so tables
  // are redirected before their entries.
  std::map<std::string, Redirects> redirectsByRecord;
  for (const auto& [path, source] : mapping) {
    size_t recordEnd = path.rfind('/');
    if (recordEnd == path.npos) redirectsByRecord[""][path] = source;
    else redirectsByRecord[path.substr(0, recordEnd)][path.substr(recordEnd + 1)] = source;
  }
  Json changed(worldDocument);
  for (const auto& [path, redirects] : redirectsByRecord) {
    RecordRedirector redirector(redirects);
    changed = redirector.Apply(changed, path);
    if (!redirector.HasFoundRecord)
      Dbg::Logging::Get("default").Error("The A/B mapping has no effect: the world document has no records at " + path);
  }
  return changed;
}

}  // namespace App::Db
