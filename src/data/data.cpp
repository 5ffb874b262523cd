/*
 * Owns the Globals record and exposes it as a const reference. SetGlobals assigns in place, so
 * that reference stays valid.
 */
#include "data/data.h"

#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/event_records.h"
#include "data/globals.h"
#include "data/shop_records.h"

namespace App::Db {

Data::Data() : Data(std::make_unique<Db::Globals>()) {}
// `Globals` is declared before `globals`, so it binds before the move.
Data::Data(std::unique_ptr<Db::Globals> newGlobals) : Globals(*newGlobals), globals(std::move(newGlobals)) {}
Data::~Data() = default;

void Data::SetGlobals(const Db::Globals& changed) { *globals = changed; }

}  // namespace App::Db
