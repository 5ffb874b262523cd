#pragma once

#include <optional>
#include <string>

#include "base/fields.h"

// The program's options. See `vyx --help`.
struct Options {
  std::string Scene = "Intro";
  std::string Battle;
  std::string Size = "1280x720";
  std::string System;
  std::string Server;
  std::string SigningKey;
  std::string DatabaseKey;
  std::string SupportMail;
  std::string RewardsPage;
  std::string DropChancesPage;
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
  FIELDS(Scene, Battle, Size, System, Server, SigningKey, DatabaseKey, SupportMail, RewardsPage, DropChancesPage, Data,
         Services, Script, Screenshot, Frames, Kiosk, Headless, Blind, Live, Tools, Events, Times, Check)

  int Width = 0, Height = 0;  // Read from Size.

  // Parses the command line. Given --help or an invalid argument, prints the help page or an error, and returns the
  // code to exit with.
  std::optional<int> Read(int count, char** arguments);
};
