#include "server/turn.h"

namespace Server {

void Rules::AddEvents() {}

}  // namespace Server
