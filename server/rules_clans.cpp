#include "server/turn.h"

namespace Server {

void Rules::AddClans() {}

}  // namespace Server
