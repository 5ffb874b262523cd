/*
 * Plays battles without rendering, and spreads independent work over threads. PlayBattle advances
 * the battle in fixed steps and lets the bots think after each one, until the game is over or a
 * limit on play time is reached. The recording's last event then tells the Outcome methods how the
 * battle ended, so they need a record with at least one event.
 */
#include "play.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <exception>
#include <mutex>
#include <thread>

using namespace App::Battle;

static int ThreadCount() {
  const char* jobs = std::getenv("JOBS");
  // `atoi` returns 0 for text without a number, and `hardware_concurrency` may return 0, too. At
  // least one thread must run, or no work would be done.
  return std::max(1, jobs ? std::atoi(jobs) : int(std::thread::hardware_concurrency()));
}

void ParallelFor(size_t count, const std::function<void(size_t)>& work) {
  std::atomic<size_t> next = 0;
  std::exception_ptr error;
  std::once_flag hasFailed;
  auto workUntilDone = [&] {
    try {
      // The atomic increment hands each index to a single thread, so that slow items don't hold up
      // the others.
      for (size_t index = next++; index < count; index = next++) work(index);
    } catch (...) {
      next = count;  // Skips the remaining indices in all threads.
      // Several threads can fail at once, but only one may write `error`. It is read after the
      // join, so it needs no lock.
      std::call_once(hasFailed, [&] { error = std::current_exception(); });
    }
  };
  {
    std::vector<std::jthread> threads;
    for (int i = 0; i < ThreadCount(); i++) threads.emplace_back(workUntilDone);
  }  // Joins all threads.
  if (error) std::rethrow_exception(error);
}

Outcome PlayBattle(const std::function<BattleConfig()>& configure, int seed, const Bots& bots,
                   const std::function<void(BattleLogic&)>& watch, const std::function<void()>& afterStep) {
  auto startBattle = [&] { return std::make_unique<HeadlessBattle>(configure()); };
  auto headless = startBattle();
  BattleLogic& battle = headless->Logic;
  if (watch) watch(battle);
  int lastMeteorHit = -1;  // When a meteor last struck a summoner.
  battle.Lookup.EffectForwarder->OnEffectProgress.Add([&](int effect, int, const EffectStats& stats, const auto&) {
    if (stats.Name != "MeteorStormStrike") return;
    for (int summoner : {battle.PlayerId, battle.EnemyId}) {
      float distance = std::abs(battle.Lookup.Position[summoner] - battle.Lookup.Position[effect]);
      if (distance <= stats.Range) lastMeteorHit = battle.PlayTime;
    }
  });
  battle.InitEntities();
  std::unique_ptr<Bot> left;
  // A thinker also gets `startBattle`, so `configure` can be called more than once per battle.
  if (bots.IsLeftThinking) left = MakeThinker(battle, seed, startBattle);
  else if (bots.MakeLeftBot) left = bots.MakeLeftBot(battle, seed);
  else left = MakeBot(battle, battle.PlayerId, *bots.Left, seed * 2);
  // In all modes except Validation, the game's AI plays the right side.
  std::unique_ptr<Bot> right;
  // Doubling keeps the seeds of both sides apart: battle 5 uses 10 and 11, battle 6 uses 12 and
  // 13.
  if (battle.BattleMode == BattleModes::Validation) right = MakeBot(battle, battle.EnemyId, *bots.Right, seed * 2 + 1);
  constexpr int maxPlayTime = 600'000;
  while (!battle.GameOver && battle.PlayTime < maxPlayTime) {
    battle.Update(BattleLogic::FRAME_LIMIT_MS);
    if (battle.GameOver) break;
    if (afterStep) afterStep();
    left->Think();
    if (right) right->Think();
  }
  auto crownsOf = [&](int summoner) { return battle.Lookup.Character[summoner]->Crowns; };
  Outcome outcome{battle.Recording.Record, crownsOf(battle.PlayerId), crownsOf(battle.EnemyId)};
  outcome.IsDecidedByMeteor = !outcome.IsTimeOver() && outcome.Record.Events.back().Time == lastMeteorHit;
  return outcome;
}

size_t FindPowerBand(double powerRatio) {
  // Searches from the highest band down. A ratio of 1.0 is below 1.5 but not below 33/37, so it
  // gets index 2.
  size_t band = PowerBands.size() - 1;
  while (band > 0 && powerRatio < PowerBands[band]) band--;
  return band;
}

bool Outcome::IsTimeOver() const { return Record.Events.back().EventType != MissionRecordEventTypes::PlayerDeath; }

double Outcome::Win() const {
  if (!IsTimeOver()) return Record.Events.back().Side == CombatSide::Enemy;
  // The comparison converts to 1 or 0.
  return Crowns == RightCrowns ? 0.5 : Crowns > RightCrowns;
}
