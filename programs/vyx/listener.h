#pragma once

#include <string>
#include <vector>

// For scripts in headless runs: records the sound that the speakers would play.

// "listen" starts recording. "listen FILE.ogg" also saves the sound to a file.
std::string Listen(const std::vector<std::string>& arguments);

// "sounds" returns the sounds played since the last "sounds" or "listen", such as "12.35 Sfx/ButtonClick 0.08": the
// game time at which the sound started, its name, and its length in seconds.
std::string TakeSoundLog(const std::vector<std::string>& arguments);

// "loudness lobby" returns the loudness since the last "loudness" or "listen", with "lobby" as the title: in total, for
// the music and for the effects, and the effects' maximum. All values are in LUFS.
std::string MeasureLoudness(const std::vector<std::string>& arguments);
