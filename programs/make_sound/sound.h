#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "base/fields.h"

constexpr int Rate = 44100;

struct Stereo {
  std::vector<float> Data;  // Interleaved left and right samples.

  size_t Frames() const { return Data.size() / 2; }
  void Add(const Stereo& other);
  double Loudness(bool isMusic) const;  // In LUFS. Measures music as a whole, and an effect by its loudest moment.
  void SetLoudness(double target, bool isMusic);
};

// An instrument and its notes. content/sounds/README.md explains how notes are written.
struct Part {
  std::string Instrument;
  std::string Notes;  // Only for effects. Music has its notes in `Sections`.
  float Level = 0;    // Loudness relative to the other parts, in decibels.
  float Pan = 0;      // From -1 (left) to 1 (right).
  float Reverb = 0.3f;
  float SoundingFraction = 0.95f;  // The fraction of a note's duration during which it sounds.
  int Octave = 4;                  // The octave in which chords are played.
  FIELDS(Required("instrument", Instrument), Named("notes", Notes), Named("level", Level), Named("pan", Pan),
         Named("reverb", Reverb), Named("hold", SoundingFraction), Named("octave", Octave))
};

// A synthesised sound that no instrument can play, such as a whoosh, a thud or a click.
struct Layer {
  std::string Wave = "sine";  // "sine", "triangle", or "noise" around the pitch.
  float At = 0;               // The start time in seconds.
  float Duration = 0.2f;
  // The pitch in hertz. It glides through these values, which are evenly spaced over the duration. The volume glides in
  // the same way.
  std::vector<float> Pitch;
  std::vector<float> Volume = {1, 0};
  FIELDS(Named("wave", Wave), Named("at", At), Named("for", Duration), Required("pitch", Pitch),
         Named("volume", Volume))
};

struct Sound {
  float Loudness = -16;  // In LUFS, as measured by Stereo::Loudness.
  float Tempo = 120;     // Beats per minute.
  int Bar = 4;           // Beats per bar.
  Lib::DbDictionary<std::string, Part> Parts;
  std::vector<Layer> Layers;

  std::string Order;  // The order of the sections, such as "A A B". Music starts over after the last one.
  // Sections["A"]["bass"] contains the notes that the part "bass" plays in section A. Sections["A"]["chords"] isn't a
  // part, but contains the section's chords.
  Lib::DbDictionary<std::string, Lib::DbDictionary<std::string, std::string>> Sections;
  FIELDS(Named("loudness", Loudness), Named("tempo", Tempo), Named("bar", Bar), Named("parts", Parts),
         Named("layers", Layers), Named("order", Order), Named("sections", Sections))
  bool IsMusic() const { return !Order.empty(); }
};

Stereo Play(const Sound& sound, const std::string& soundFont);
Stereo Synthesise(const std::vector<Layer>& layers);
