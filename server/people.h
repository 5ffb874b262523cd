/*
 * Supplies constant data for made-up players: what they are called, which skins they can have,
 * which clans there are and what is said in chats. Nothing is computed here. An entry that appears
 * twice in a table acts as a weight, because code that picks entries with equal chances gets it
 * twice as often. Names are plain text, but clan descriptions and spoken lines are text keys or
 * parts of them, so new ones need matching texts.
 */
#pragma once

// Who the made-up players are, and where they meet.
namespace Server::People {

// These are finished names, not text keys, so they are the same in every language. The array's
// length follows from its entries.
inline constexpr const char* Names[] = {
    "Hana", "Ole", "Dara", "Bo", "Ann", "Mira", "Tobin", "Liv", "Jory", "Nela", "Egon", "Wilma", "Sanna", "Petra",
    "Rurik", "Fenna", "Isra", "Thea", "Osric", "Halvar", "Juno", "Milo", "Ida", "Otis", "Pia", "Emil", "Lotta",
    "Finn", "Ruby", "Theo", "Nora", "Anton", "Maja", "Levi", "Elsa", "Hugo", "Alva", "Jasper", "Tilda", "Ivo",
    "Amara", "Kofi", "Zuri", "Jabari", "Amina", "Tariq", "Layla", "Omar", "Yasmin", "Idris", "Priya", "Arjun",
    "Meera", "Ravi", "Anika", "Kiran", "Mei", "Jun", "Yuki", "Haru", "Sora", "Kenji", "Aiko", "Minh", "Linh", "Thuy",
    "Somchai", "Malee", "Citra", "Bayu", "Ayu", "Tui", "Aroha", "Kai", "Leilani", "Mateo", "Lucia", "Diego", "Paloma",
    "Rafa", "Chiara", "Enzo", "Giulia", "Marek", "Zofia", "Ola", "Janek", "Katya", "Misha", "Vera", "Danica", "Luka",
    "Ana", "Petar", "Elif", "Emre", "Defne", "Baran", "Noam", "Tamar", "TurnipQueen", "SirNap", "CaptainToast",
    "Moss77", "LadyMarmalade", "SockHero", "BiscuitBoss", "Snailmail", "MrsThunder", "PuddleJumper", "NightOwl_3",
    "TeaTime", "Wobbly", "BraveBean", "GrandpaJoe7", "QuietStorm", "KingOfSoup", "Pickle", "Noodle42", "Dumpling",
    "CloudSheep", "TinyGiant", "MoonMoth", "Pebble", "Bramble", "Thistle", "Acorn_Ann", "FernAndFriends", "RustyKey",
    "OldKettle", "Pancake99", "WaffleKnight", "JamJar", "Crumbs", "SaltyPirate", "ButterBean", "Mustard", "Radish",
    "Sprout", "CheesyPete", "DrowsyDragon", "PoliteTroll", "SneakyGoose", "AngryDuckling", "HappyHedgehog",
    "LuckyNewt", "Badger_Bob", "FoxTrot8", "OtterSpace", "MoleInOne", "Zigzag", "Doodle", "Fidget", "Kazoo", "Yodel",
    "Hiccup", "Tumble", "Giggles", "Snooze", "Humbug", "RainyMonday", "LateAgain", "OneMoreGame", "NotMyCat",
    "AskMyMum", "HomeworkLater", "BackIn5", "WhoTookMyHat", "LeftSock", "SecondBreakfast", "Onkel_Bert", "TanteEmma",
    "Krawallo", "Pusteblume", "Brezelkind", "Moppi", "Kartoffel7", "Schnecke_2", "Waldmeister", "HerrNilpferd",
    "Grete", "Konrad", "Friedel", "Ottokar", "Jette", "Malte", "Enno", "Swantje", "Fiete", "Rieke", "PetitPois",
    "MonsieurTom", "Colette", "Basile", "LeGrandNico", "Churro", "Abuela_Rosa", "ElQueso", "Tortilla3", "Limon",
    "Polar_Pete", "IceCreamIda", "WoollyHat", "Mittens", "SnowPea", "FrostyToes", "Snowdrop", "Icicle_Ivy", "Sledge",
    "Husky_Hal", "Volcano_Vic", "LavaLamp", "Ember8", "Cinder", "SootySam", "Matchstick", "Toasty", "CampfireKit",
    "HotCocoa", "Smokey_Jo", "Starfish", "SeaweedSue", "AnchorAnna", "Barnaby", "Pearl", "Driftwood", "Coral_C",
    "SandyShoes", "TidePool", "Gull_Gus",
};

// If each of the seven entries is equally likely, "sun" comes up in 2 of 7 picks and every other
// skin in 1 of 7.
inline constexpr const char* Skins[] = {"sun", "sun", "shell", "peach", "honey", "cinnamon", "cocoa"};

struct MadeUpClan {
  const char* Name;
  const char* Description;  // The key of its text.
  // A stated size, from 5 to 25 in the table below. No list of members backs it.
  int Members;
  int Level;  // Of their cards.
};
// The number in each description key is the row's position, counted from 1: the third row, Snail
// Express, has STR_CLAN_OF_3.
inline constexpr MadeUpClan Clans[] = {
    {"Night Owls", "STR_CLAN_OF_1", 12, 1},
    {"Soup Club", "STR_CLAN_OF_2", 15, 2},
    {"Snail Express", "STR_CLAN_OF_3", 8, 1},
    {"Biscuit Brigade", "STR_CLAN_OF_4", 18, 3},
    {"Quiet Corner", "STR_CLAN_OF_5", 11, 2},
    {"Troll Patrol", "STR_CLAN_OF_6", 22, 5},
    {"First Steps", "STR_CLAN_OF_7", 7, 1},
    {"Open Hands", "STR_CLAN_OF_8", 20, 3},
    {"Silk Slippers", "STR_CLAN_OF_9", 14, 3},
    {"Team Mum", "STR_CLAN_OF_10", 6, 4},
    {"Chicken Guard", "STR_CLAN_OF_11", 24, 6},
    {"Hammock Heroes", "STR_CLAN_OF_12", 10, 1},
    {"Lighthouse", "STR_CLAN_OF_13", 17, 4},
    {"Nearly There", "STR_CLAN_OF_14", 25, 5},
    {"Sunday Crew", "STR_CLAN_OF_15", 9, 2},
    {"Parrot Post", "STR_CLAN_OF_16", 13, 3},
    {"Felt Boots", "STR_CLAN_OF_17", 16, 6},
    {"Cake and Courage", "STR_CLAN_OF_18", 21, 4},
    {"Off Key", "STR_CLAN_OF_19", 12, 2},
    {"Crooked Door", "STR_CLAN_OF_20", 5, 1},
    {"Old Oaks", "STR_CLAN_OF_21", 23, 7},
    {"Post Office", "STR_CLAN_OF_22", 19, 5},
    {"Lucky Socks", "STR_CLAN_OF_23", 15, 2},
    {"Small Print", "STR_CLAN_OF_24", 10, 7},
};

// What they say: so many lines of each kind are among the texts, STR_TALK_JOKE_1 and so on.
struct Talk {
  // The middle part of the text key: "CHEER" with 12 lines stands for STR_TALK_CHEER_1 to
  // STR_TALK_CHEER_12.
  const char* Kind;
  // Also the highest number in a key, so it must not exceed the number of texts that exist for
  // this kind.
  int Lines;
};
// Jokes are listed twice, so an even pick among the five rows gives a joke in 2 of 5 cases. Both
// rows must state the same number of lines.
inline constexpr Talk Chatter[] = {{"JOKE", 16}, {"CHEER", 12}, {"JOKE", 16}, {"HELLO", 3}, {"BYE", 3}};
// Kept out of Chatter, so that a random pick from there can't welcome or thank anyone without a
// reason.
inline constexpr Talk Welcome = {"WELCOME", 2}, Thanks = {"THANKS", 12};

}  // namespace Server::People
