#include <fluidsynth.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <memory>
#include <random>
#include <sstream>

#include "sound.h"

namespace {

constexpr size_t Block = 64;  // The synthesiser starts notes only at multiples of this many frames.
constexpr float Tail = 6;     // How many seconds the last notes take to fade out.

// MIDI controllers.
constexpr int PanController = 10;
constexpr int ReverbController = 91;

struct Note {
  double Begin;  // In beats.
  double End;
  int Key;
  int Velocity;
};

std::vector<std::string> Split(const std::string& text, char separator) {
  std::vector<std::string> parts;
  std::istringstream stream(text);
  for (std::string part; std::getline(stream, part, separator);) parts.push_back(part);
  return parts;
}

std::vector<std::string> SplitWords(const std::string& text) {
  std::istringstream stream(text);
  return {std::istream_iterator<std::string>(stream), {}};
}

// Removes a note such as "F#" from the beginning of `name`, and returns its pitch in semitones above C.
int ParsePitch(std::string& name) {
  constexpr int tones[] = {9, 11, 0, 2, 4, 5, 7};  // For the notes A to G.
  if (name.empty() || name[0] < 'A' || name[0] > 'G') throw Error("unknown note \"" + name + "\"");
  int tone = tones[name[0] - 'A'];
  name.erase(0, 1);
  for (; name.starts_with('#') || name.starts_with('b'); name.erase(0, 1)) tone += name[0] == '#' ? 1 : -1;
  return tone;
}

// Returns the three notes of a chord such as "Am", in semitones above C.
std::vector<int> ParseChord(std::string name) {
  const std::map<std::string, std::vector<int>> kinds = {{"", {0, 4, 7}},    {"m", {0, 3, 7}},   {"7", {0, 4, 10}},
                                                         {"sus", {0, 5, 7}}, {"dim", {0, 3, 6}}, {"5", {0, 7, 12}}};
  int root = ParsePitch(name);
  auto kind = kinds.find(name);
  if (kind == kinds.end()) throw Error("unknown kind of chord \"" + name + "\"");
  std::vector<int> tones = kind->second;
  for (int& tone : tones) tone += root;
  return tones;
}

// Returns the MIDI keys for one word of a part's notes.
std::vector<int> ParseKeys(const std::string& word, const std::vector<int>& chord, int octave) {
  const std::map<std::string, int> drums = {{"k", 36}, {"i", 37}, {"s", 38}, {"p", 39}, {"l", 41},
                                            {"h", 42}, {"m", 45}, {"o", 46}, {"u", 48}, {"c", 49},
                                            {"r", 51}, {"t", 54}, {"b", 64}, {"v", 70}, {"w", 76}};
  int base = 12 * (octave + 1);  // The MIDI key of the octave's C. An octave has 12 keys.
  std::vector<int> keys;
  for (std::string name : Split(word, '+')) {
    if (auto drum = drums.find(name); drum != drums.end()) {
      keys.push_back(drum->second);
    } else if (name == "x") {  // The whole chord, within one octave.
      for (int tone : chord) keys.push_back(base + (tone + 12) % 12);
    } else if (std::isdigit(name[0])) {  // A single note of the chord, counted upwards from 1.
      int step = std::stoi(name) - 1;
      keys.push_back(base + chord.at(size_t(step % 3)) + 12 * (step / 3));
    } else {
      int tone = ParsePitch(name);
      keys.push_back(12 * (std::stoi(name) + 1) + tone);
    }
  }
  return keys;
}

// Returns the MIDI velocity for the notes of a word, from 1 to 127, and removes the marks "!" and "?" from the word.
int ParseVelocity(std::string& word, bool isFirstInBar, std::mt19937& random) {
  int velocity = 84 + int(random() % 9);
  if (isFirstInBar) velocity += 8;
  for (; word.ends_with('!') || word.ends_with('?'); word.pop_back()) velocity += word.ends_with('!') ? 18 : -26;
  return std::clamp(velocity, 1, 127);
}

// Adds the notes of one part, starting at `beat`. If the part has fewer bars than the chords, its bars are repeated.
void AddNotes(std::vector<Note>& notes, const std::string& text, const std::string& chords, int barCount, double beat,
              int beatsPerBar, const Part& part) {
  std::mt19937 random(7);  // Varies the strength of the notes, as a musician would.
  std::vector<std::string> noteBars = Split(text, '|'), chordBars = Split(chords, '|');
  std::vector<size_t> heldNotes;  // The notes that a "_" prolongs.
  for (int i = 0; i < barCount; i++, beat += beatsPerBar) {
    std::vector<std::string> words = SplitWords(noteBars[size_t(i) % noteBars.size()]);
    std::vector<std::string> chordNames =
        chordBars.empty() ? std::vector<std::string>() : SplitWords(chordBars[size_t(i) % chordBars.size()]);
    double wordDuration = double(beatsPerBar) / double(words.size());
    for (size_t wordIndex = 0; wordIndex < words.size(); wordIndex++) {
      std::string word = words[wordIndex];
      double begin = beat + double(wordIndex) * wordDuration;
      if (word == "_") {
        for (size_t note : heldNotes) notes[note].End += wordDuration;
        continue;
      }
      heldNotes.clear();
      if (word == ".") continue;
      int velocity = ParseVelocity(word, wordIndex == 0, random);
      std::vector<int> chord;
      if (!chordNames.empty()) {
        // Both the chords and the words of a bar divide it into equal parts. Find the chord at the time of this word.
        size_t chordIndex = wordIndex * chordNames.size() / words.size();
        chord = ParseChord(chordNames[chordIndex]);
      }
      for (int key : ParseKeys(word, chord, part.Octave)) {
        heldNotes.push_back(notes.size());
        notes.push_back({begin, begin + wordDuration, key, velocity});
      }
    }
  }
}

// Plays one part with its instrument.
class Instrument {
public:
  Instrument(const std::string& soundFont, const Part& part)
      : settings(new_fluid_settings(), delete_fluid_settings), synth(nullptr, delete_fluid_synth) {
    fluid_settings_setnum(settings.get(), "synth.sample-rate", Rate);
    fluid_settings_setint(settings.get(), "synth.chorus.active", 0);  // The chorus would sound different each time.
    fluid_settings_setint(settings.get(), "synth.dynamic-sample-loading", 1);
    fluid_settings_setnum(settings.get(), "synth.gain", 0.5);
    synth.reset(new_fluid_synth(settings.get()));
    fluid_synth_set_reverb_group_roomsize(synth.get(), -1, 0.6);
    fluid_synth_set_reverb_group_damp(synth.get(), -1, 0.4);
    fluid_synth_set_reverb_group_level(synth.get(), -1, 0.7);
    int fontId = fluid_synth_sfload(synth.get(), soundFont.c_str(), 1);
    if (fontId == FLUID_FAILED) throw Error("can't load the sound font " + soundFont);
    fluid_synth_cc(synth.get(), 0, PanController, std::clamp(int(64 + part.Pan * 63), 0, 127));
    fluid_synth_cc(synth.get(), 0, ReverbController, std::clamp(int(part.Reverb * 127), 0, 127));
    fluid_sfont_t* loadedFont = fluid_synth_get_sfont_by_id(synth.get(), fontId);
    fluid_sfont_iteration_start(loadedFont);
    for (fluid_preset_t* preset; (preset = fluid_sfont_iteration_next(loadedFont));) {
      if (fluid_preset_get_name(preset) != part.Instrument) continue;
      fluid_synth_program_select(synth.get(), 0, fontId, fluid_preset_get_banknum(preset),
                                 fluid_preset_get_num(preset));
      return;
    }
    throw Error("the sound font has no instrument \"" + part.Instrument + "\"");
  }

  // Plays the notes `repetitions` times, and then lets the last ones fade out.
  Stereo Play(const std::vector<Note>& notes, double framesPerBeat, size_t length, int repetitions) {
    // Add the note-off events first, so that they precede the note-on events of the same frame.
    std::multimap<size_t, std::pair<const Note*, bool>> keyEvents;
    for (int repetition = 0; repetition < repetitions; repetition++) {
      auto frameOf = [&](double beat) {
        return size_t(repetition) * length + size_t(std::lround(beat * framesPerBeat / Block)) * Block;
      };
      for (const Note& note : notes) keyEvents.emplace(frameOf(note.End), std::pair(&note, false));
      for (const Note& note : notes) keyEvents.emplace(frameOf(note.Begin), std::pair(&note, true));
    }
    Stereo rendered;
    auto renderUntil = [&](size_t frame) {
      size_t renderedFrames = rendered.Frames();
      rendered.Data.resize(frame * 2);
      fluid_synth_write_float(synth.get(), int(frame - renderedFrames), rendered.Data.data(), int(renderedFrames * 2),
                              2, rendered.Data.data(), int(renderedFrames * 2 + 1), 2);
    };
    for (const auto& [frame, event] : keyEvents) {
      auto [note, isBegin] = event;
      renderUntil(frame);
      if (isBegin) fluid_synth_noteon(synth.get(), 0, note->Key, note->Velocity);
      else fluid_synth_noteoff(synth.get(), 0, note->Key);
    }
    renderUntil(std::max(rendered.Frames(), size_t(repetitions) * length) + size_t(Tail * Rate));
    return rendered;
  }

private:
  std::unique_ptr<fluid_settings_t, decltype(&delete_fluid_settings)> settings;
  std::unique_ptr<fluid_synth_t, decltype(&delete_fluid_synth)> synth;
};

// Returns the second repetition as a seamless loop: its end is crossfaded into the sound that precedes its beginning.
Stereo CutLoop(const Stereo& played, size_t length) {
  // `length` counts frames, and each frame has two values: one for each channel.
  Stereo loop{{played.Data.begin() + long(length * 2), played.Data.begin() + long(length * 4)}};
  constexpr size_t seam = 1024;
  for (size_t i = 0; i < seam; i++) {
    float& last = loop.Data[loop.Data.size() - seam + i];
    last = std::lerp(last, played.Data[length * 2 - seam + i], float(i) / seam);
  }
  return loop;
}

}  // namespace

Stereo Play(const Sound& sound, const std::string& soundFont) {
  // Disable audio devices: the program only writes files, and shouldn't warn about devices that it can't open.
  const char* speakers[] = {nullptr};
  fluid_audio_driver_register(speakers);
  std::map<std::string, std::vector<Note>> notes;
  auto addNotes = [&](const std::string& name, const std::string& text, const std::string& chords, int bars,
                      double beat) { AddNotes(notes[name], text, chords, bars, beat, sound.Bar, sound.Parts[name]); };
  // The notes of an effect are defined in its parts. The notes of music are defined in its sections, which are played
  // in the order given by `Order`.
  for (const auto& [name, part] : sound.Parts) {
    int bars = int(Split(part.Notes, '|').size());
    if (!part.Notes.empty()) addNotes(name, part.Notes, /*chords*/ "", bars, /*beat*/ 0);
  }
  double beats = 0;
  for (const std::string& name : SplitWords(sound.Order)) {
    const auto& section = sound.Sections[name];
    int bars = int(Split(section["chords"], '|').size());
    for (const auto& [part, text] : section) {
      if (part != "chords") addNotes(part, text, section["chords"], bars, beats);
    }
    beats += bars * sound.Bar;
  }

  double framesPerBeat = 60.0 / sound.Tempo * Rate;
  size_t length = size_t(std::lround(beats * framesPerBeat / Block)) * Block;
  Stereo mix;
  for (auto& [name, partNotes] : notes) {
    const Part& part = sound.Parts[name];
    for (Note& note : partNotes) note.End = note.Begin + (note.End - note.Begin) * part.SoundingFraction;
    // Music is looped, so notes that are still sounding at the end have to be audible at the beginning. Play it twice
    // and use the second repetition, which contains them.
    Stereo played = Instrument(soundFont, part).Play(partNotes, framesPerBeat, length, sound.IsMusic() ? 2 : 1);
    if (sound.IsMusic()) played = CutLoop(played, length);
    constexpr float usualLoudness = -20;  // In LUFS. Part::Level is relative to it.
    played.SetLoudness(usualLoudness + part.Level, sound.IsMusic());
    mix.Add(played);
  }
  return mix;
}
