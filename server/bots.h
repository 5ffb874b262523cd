/*
 * Holds the constant tables from which the server makes up its simulated players. Clan creation
 * walks the clan table once and rolls the members of each clan from its numbers, while the chat
 * code expands a list of topics into numbered text keys and picks one that wasn't used lately. The
 * tables are inline constants, so several source files can include them without duplicate
 * definitions, and nothing here changes at run time. Descriptions and chat lines are stored as
 * text keys, so a new entry also needs its localised text.
 */
#pragma once

// The names, clans and chat lines of bots.
namespace Server::Bots {

// The gender that a name suggests. Bots with gender-neutral names, such as nicknames, can have any look.
enum Gender { AnyGender, Woman, Man };
// An aggregate, so that the table below can leave out the second value: {"Dara"} gets AnyGender,
// while {"Ole", Man} sets the look.
struct Name {
  const char* Text;
  Gender Look = AnyGender;
};
// clang-format off
inline constexpr Name Names[] = {
    {"Hana", Woman}, {"Ole", Man}, {"Dara"}, {"Bo", Man}, {"Ann", Woman}, {"Mira", Woman}, {"Tobin", Man},
    {"Liv", Woman}, {"Jory", Man}, {"Nela", Woman}, {"Egon", Man}, {"Wilma", Woman}, {"Sanna", Woman}, {"Petra", Woman},
    {"Rurik", Man}, {"Fenna", Woman}, {"Isra", Woman}, {"Thea", Woman}, {"Osric", Man}, {"Halvar", Man}, {"Juno"},
    {"Milo", Man}, {"Ida", Woman}, {"Otis", Man}, {"Pia", Woman}, {"Emil", Man}, {"Lotta", Woman}, {"Finn", Man},
    {"Ruby", Woman}, {"Theo", Man}, {"Nora", Woman}, {"Anton", Man}, {"Maja", Woman}, {"Levi", Man}, {"Elsa", Woman},
    {"Hugo", Man}, {"Alva", Woman}, {"Jasper", Man}, {"Tilda", Woman}, {"Ivo", Man}, {"Amara", Woman}, {"Kofi", Man},
    {"Zuri", Woman}, {"Jabari", Man}, {"Amina", Woman}, {"Tariq", Man}, {"Layla", Woman}, {"Omar", Man},
    {"Yasmin", Woman}, {"Idris", Man}, {"Priya", Woman}, {"Arjun", Man}, {"Meera", Woman}, {"Ravi", Man},
    {"Anika", Woman}, {"Kiran"}, {"Mei", Woman}, {"Jun"}, {"Yuki", Woman}, {"Haru", Man}, {"Sora"}, {"Kenji", Man},
    {"Aiko", Woman}, {"Minh", Man}, {"Linh", Woman}, {"Thuy", Woman}, {"Somchai", Man}, {"Malee", Woman},
    {"Citra", Woman}, {"Bayu", Man}, {"Ayu", Woman}, {"Tui", Man}, {"Aroha", Woman}, {"Kai"}, {"Leilani", Woman},
    {"Mateo", Man}, {"Lucia", Woman}, {"Diego", Man}, {"Paloma", Woman}, {"Rafa", Man}, {"Chiara", Woman},
    {"Enzo", Man}, {"Giulia", Woman}, {"Marek", Man}, {"Zofia", Woman}, {"Ola", Woman}, {"Janek", Man},
    {"Katya", Woman}, {"Misha", Man}, {"Vera", Woman}, {"Danica", Woman}, {"Luka", Man}, {"Ana", Woman}, {"Petar", Man},
    {"Elif", Woman}, {"Emre", Man}, {"Defne", Woman}, {"Baran", Man}, {"Noam", Man}, {"Tamar", Woman},
    {"TurnipQueen", Woman}, {"SirNap", Man}, {"CaptainToast"}, {"Moss77"}, {"LadyMarmalade", Woman}, {"SockHero"},
    {"BiscuitBoss"}, {"Snailmail"}, {"MrsThunder", Woman}, {"PuddleJumper"}, {"NightOwl_3"}, {"TeaTime"}, {"Wobbly"},
    {"BraveBean"}, {"GrandpaJoe7", Man}, {"QuietStorm"}, {"KingOfSoup", Man}, {"Pickle"}, {"Noodle42"}, {"Dumpling"},
    {"CloudSheep"}, {"TinyGiant"}, {"MoonMoth"}, {"Pebble"}, {"Bramble"}, {"Thistle"}, {"Acorn_Ann", Woman},
    {"FernAndFriends"}, {"RustyKey"}, {"OldKettle"}, {"Pancake99"}, {"WaffleKnight"}, {"JamJar"}, {"Crumbs"},
    {"SaltyPirate"}, {"ButterBean"}, {"Mustard"}, {"Radish"}, {"Sprout"}, {"CheesyPete", Man}, {"DrowsyDragon"},
    {"PoliteTroll"}, {"SneakyGoose"}, {"AngryDuckling"}, {"HappyHedgehog"}, {"LuckyNewt"}, {"Badger_Bob", Man},
    {"FoxTrot8"}, {"OtterSpace"}, {"MoleInOne"}, {"Zigzag"}, {"Doodle"}, {"Fidget"}, {"Kazoo"}, {"Yodel"}, {"Hiccup"},
    {"Tumble"}, {"Giggles"}, {"Snooze"}, {"Humbug"}, {"RainyMonday"}, {"LateAgain"}, {"OneMoreGame"}, {"NotMyCat"},
    {"AskMyMum"}, {"HomeworkLater"}, {"BackIn5"}, {"WhoTookMyHat"}, {"LeftSock"}, {"SecondBreakfast"},
    {"Onkel_Bert", Man}, {"TanteEmma", Woman}, {"Krawallo"}, {"Pusteblume"}, {"Brezelkind"}, {"Moppi"}, {"Kartoffel7"},
    {"Schnecke_2"}, {"Waldmeister"}, {"HerrNilpferd", Man}, {"Grete", Woman}, {"Konrad", Man}, {"Friedel"},
    {"Ottokar", Man}, {"Jette", Woman}, {"Malte", Man}, {"Enno", Man}, {"Swantje", Woman}, {"Fiete", Man},
    {"Rieke", Woman}, {"PetitPois"}, {"MonsieurTom", Man}, {"Colette", Woman}, {"Basile", Man}, {"LeGrandNico", Man},
    {"Churro"}, {"Abuela_Rosa", Woman}, {"ElQueso"}, {"Tortilla3"}, {"Limon"}, {"Polar_Pete", Man},
    {"IceCreamIda", Woman}, {"WoollyHat"}, {"Mittens"}, {"SnowPea"}, {"FrostyToes"}, {"Snowdrop"},
    {"Icicle_Ivy", Woman}, {"Sledge"}, {"Husky_Hal", Man}, {"Volcano_Vic", Man}, {"LavaLamp"}, {"Ember8"}, {"Cinder"},
    {"SootySam", Man}, {"Matchstick"}, {"Toasty"}, {"CampfireKit"}, {"HotCocoa"}, {"Smokey_Jo"}, {"Starfish"},
    {"SeaweedSue", Woman}, {"AnchorAnna", Woman}, {"Barnaby", Man}, {"Pearl", Woman}, {"Driftwood"}, {"Coral_C", Woman},
    {"SandyShoes"}, {"TidePool"}, {"Gull_Gus", Man},
};
// clang-format on

inline constexpr const char* Skins[] = {"peach", "peach", "shell", "sun", "honey", "cinnamon", "cocoa"};

// The template for one clan. CreateBotClans copies it into a stored clan, so later edits to the
// table don't change clans that exist already.
struct BotClan {
  const char* Name;
  const char* Description;  // A text key.
  // Must be at least 1, because the first member that is created becomes the clan's leader.
  int Members;
  // Also sets the range of trophies: 40 to 100 times this value. For level 3, each member gets a
  // card level from 3 to 5 and 120 to 300 trophies.
  int Level;  // The lowest card level of its members.
};
// The order matters, because a clan's flag follows from its position: the first entry gets
// ClanFlag0, the second ClanFlag2 and the third ClanFlag4. A new entry in the middle shifts the
// flags of all entries after it when clans are created.
inline constexpr BotClan Clans[] = {
    {"Night Owls", "STR_CLAN_OF_1", 12, 1},     {"Soup Club", "STR_CLAN_OF_2", 15, 2},
    {"Snail Express", "STR_CLAN_OF_3", 8, 1},   {"Biscuit Brigade", "STR_CLAN_OF_4", 18, 3},
    {"Quiet Corner", "STR_CLAN_OF_5", 11, 2},   {"Troll Patrol", "STR_CLAN_OF_6", 22, 5},
    {"First Steps", "STR_CLAN_OF_7", 7, 1},     {"Open Hands", "STR_CLAN_OF_8", 20, 3},
    {"Silk Slippers", "STR_CLAN_OF_9", 14, 3},  {"Team Mum", "STR_CLAN_OF_10", 6, 4},
    {"Chicken Guard", "STR_CLAN_OF_11", 24, 6}, {"Hammock Heroes", "STR_CLAN_OF_12", 10, 1},
    {"Lighthouse", "STR_CLAN_OF_13", 17, 4},    {"Nearly There", "STR_CLAN_OF_14", 25, 5},
    {"Sunday Crew", "STR_CLAN_OF_15", 9, 2},    {"Parrot Post", "STR_CLAN_OF_16", 13, 3},
    {"Felt Boots", "STR_CLAN_OF_17", 16, 6},    {"Cake and Courage", "STR_CLAN_OF_18", 21, 4},
    {"Off Key", "STR_CLAN_OF_19", 12, 2},       {"Crooked Door", "STR_CLAN_OF_20", 5, 1},
    {"Old Oaks", "STR_CLAN_OF_21", 23, 7},      {"Post Office", "STR_CLAN_OF_22", 19, 5},
    {"Lucky Socks", "STR_CLAN_OF_23", 15, 2},   {"Small Print", "STR_CLAN_OF_24", 10, 7},
};

// A topic of the bots' chat messages. Its lines are localised texts, for example STR_TALK_JOKE_1 to STR_TALK_JOKE_16.
struct ChatTopic {
  // Inserted into the text key as it stands, so it must match the spelling in the localised texts.
  const char* Kind;
  // Lines are numbered from 1 up to and including this value, without gaps.
  int Lines;
};
// Named, because both lists below contain these two topics. A changed number of lines then applies
// to both.
inline constexpr ChatTopic Joke = {"JOKE", 16}, Cheer = {"CHEER", 12};
// A line is drawn from all unused lines of a list together, not topic by topic, so longer topics
// come up more often. With all 34 lines of Chatter unused, a joke has a chance of 16 in 34, and a
// greeting only 3 in 34.
inline constexpr ChatTopic Chatter[] = {Joke, Cheer, {"HELLO", 3}, {"BYE", 3}}, Answers[] = {Joke, Cheer};
// Lists with one topic are arrays too, because ScheduleRemark takes a span of topics.
// ScheduleThanks recognises earlier thanks by the prefix STR_TALK_THANKS_, so renaming that kind
// here would let a bot thank repeatedly for donations in a row.
inline constexpr ChatTopic Welcome[] = {{"WELCOME", 2}}, Thanks[] = {{"THANKS", 12}};

}  // namespace Server::Bots
