#pragma once

#include <string>
#include <vector>

// For scripts of headless runs: somebody who hears what the loudspeakers would play.

// "listen" begins, and with a FILE.ogg writes it down.
std::string Listen(const std::vector<std::string>& words);

// "heard": each sound since it was last asked, as "12.35 Sfx/ButtonClick 0.08": when by the game's clock, and how long.
std::string TakeSoundLog(const std::vector<std::string>& words);

// "loudness lobby": how loud the lobby was, or what else there was since it was last asked, in LUFS: all together, the
// music, and the effects without it; and their loudest moment.
std::string MeasureLoudness(const std::vector<std::string>& words);
