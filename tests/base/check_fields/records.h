// Input for tools/check_fields, not compiled. The tool has to report only the members whose names begin with "Missing".

struct Card {
  static constexpr int MaxLevel = 10;
  enum class Rarity { Common, Rare };
  struct Perk {
    std::string Id;
    bool MissingInNestedRecord = false;
    FIELDS(Id)
  };

  std::string Id = "; {";
  int Level = 1, MissingAfterComma = 2;
  std::map<std::string, int> MissingTable = {{"a", 1}};
  std::function<void(int)> MissingCallback;  // Not in the list.
  std::vector<Perk> Perks;
  std::string Title;  // Not in FIELDS: computed from the id.
  int MissingNextToComment = 0;
  // The player who owns it. Not in FIELDS: stored in the
  // player's own record.
  std::string Owner;
  const Card* Next = nullptr;
  FIELDS(Named("id", Id), Required(Level), Perks)
  int MissingAfterFields[2] = {};

  explicit Card(int level = 1) : Level{level} {}
  bool operator==(const Card&) const = default;
  int Cost() const { return Level * 2; }
};

struct Hero : Card {
  int MissingWithoutFields = 0;
};
struct Spell : Card {  // The fields of Card are missing.
  int Range = 0;
  FIELDS(Range)
};
struct Building : Card {
  int Height = 0;
  FIELDS_WITH_BASE(Card, Height)
};
struct Team {
  int Size = 0;
  int MissingInVisitor = 0;
  template <class Visitor>
  void VisitFields(Visitor&& visit) {
    visit("size", Size);
  }
};

struct NotARecord {
  int Value = 0;
};
