#pragma once

#include <string>
#include <vector>

// For scripts in headless runs: records what the loudspeakers would play.

// "listen" starts recording. "listen FILE.ogg" also saves the sound to a file.
std::string Listen(const std::vector<std::string>& arguments);

// "sounds" returns the sounds since its last call or "listen", such as "12.35 Sfx/ButtonClick 0.08": the start by the
// game's clock, the name, and the length in seconds.
std::string TakeSoundLog(const std::vector<std::string>& arguments);

// "loudness lobby" returns how loud it was since the last call or "listen", with "lobby" as the title. Lists the
// loudness of everything, of the music and of the effects in LUFS, and the loudest moment of the effects.
std::string MeasureLoudness(const std::vector<std::string>& arguments);
