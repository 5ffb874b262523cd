#pragma once

#include <optional>
#include <string>

#include "base/fields.h"

// What the game is started with: `vyx --help` tells what each does.
struct Options {
  std::string Scene = "Intro";
  std::string Battle;
  std::string Size = "1280x720";
  std::string System;
  std::string Server;
  std::string SigningKey;
  std::string DatabaseKey;
  std::string SupportMail;
  std::string Data;
  std::string Services;
  std::string Script;
  std::string Screenshot;
  int Frames = 0;
  bool Kiosk = false;
  bool Headless = false;
  bool Blind = false;
  bool Live = false;
  bool Tools = false;
  bool Events = false;
  bool Times = false;
  bool Check = false;
  FIELDS(Scene, Battle, Size, System, Server, SigningKey, DatabaseKey, SupportMail, Data, Services, Script, Screenshot,
         Frames, Kiosk, Headless, Blind, Live, Tools, Events, Times, Check)

  int Width = 0, Height = 0;  // What Size says.

  // None when the game can begin; else all is said, and the program ends with this code.
  std::optional<int> Read(int count, char** words);
};
