#include "play.h"
void SendPlayers(const Db::Data&, int) {}
