#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "base/fields.h"

constexpr int Rate = 44100;

struct Stereo {
  std::vector<float> Data;  // Left and right in turn.

  size_t Frames() const { return Data.size() / 2; }
  void Add(const Stereo& other);
  double Loudness(bool isMusic) const;  // In LUFS: of all of a piece of music, or of an effect's loudest moment.
  void SetLoudness(double to, bool isMusic);
};

// Who plays, and what. content/sounds/README.md tells how notes are written.
struct Part {
  std::string Instrument;
  std::string Notes;  // Of an effect. Music has them in its sections.
  float Level = 0;    // How much louder than the others it is, in decibels.
  float Pan = 0;      // From -1, left, to 1.
  float Reverb = 0.3f;
  float Hold = 0.95f;  // How much of its time a note sounds.
  int Octave = 4;      // In which chords stand.
  FIELDS(Required("instrument", Instrument), Named("notes", Notes), Named("level", Level), Named("pan", Pan),
         Named("reverb", Reverb), Named("hold", Hold), Named("octave", Octave))
};

// What no instrument can do: a whoosh, a thud, a click.
struct Layer {
  std::string Wave = "sine";  // Or "triangle", or "noise" around the pitch.
  float At = 0;               // Seconds.
  float Duration = 0.2f;
  std::vector<float> Pitch;  // In Hertz. It glides through these, evenly over its time; so does the volume.
  std::vector<float> Volume = {1, 0};
  FIELDS(Named("wave", Wave), Named("at", At), Named("for", Duration), Required("pitch", Pitch),
         Named("volume", Volume))
};

struct Sound {
  float Loudness = -16;  // In LUFS, for the loudest moment of an effect or all of the music.
  float Tempo = 120;     // Beats a minute,
  int Bar = 4;           // and in a bar.
  Lib::DbDictionary<std::string, Part> Parts;
  std::vector<Layer> Layers;

  std::string Order;  // Of the sections, "A A B". Music begins anew after the last one.
  Lib::DbDictionary<std::string, Lib::DbDictionary<std::string, std::string>> Sections;  // The notes by part.
  FIELDS(Named("loudness", Loudness), Named("tempo", Tempo), Named("bar", Bar), Named("parts", Parts),
         Named("layers", Layers), Named("order", Order), Named("sections", Sections))
  bool IsMusic() const { return !Order.empty(); }
};

Stereo Play(const Sound& sound, const std::string& soundFont);
Stereo Synthesise(const std::vector<Layer>& layers);
