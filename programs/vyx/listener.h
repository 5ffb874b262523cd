#pragma once

#include <string>
#include <vector>

// For scripts of headless runs: somebody who hears what the loudspeakers would play.

// "listen" begins, and with a FILE.ogg writes it down.
std::string Listen(const std::vector<std::string>& words);

// "heard": each sound since it was last asked, as "12.35 Sfx/ButtonClick", by the game's clock.
std::string TellHeard(const std::vector<std::string>& words);

// "loudness": how loud it was since it was last asked, in LUFS: all together, the music, and the effects without it;
// and the loudest moment.
std::string MeasureLoudness(const std::vector<std::string>& words);
