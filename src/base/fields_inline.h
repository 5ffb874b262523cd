#pragma once

// The implementation of fields.h: the ValueType for each C++ type, and the macros FIELDS and FIELDS_WITH_BASE.

template <class T>
struct NamedField {
  std::string_view name;
  T& member;
};
template <class T>
struct RequiredField {
  std::string_view name;  // If empty, the member's own name is used.
  T& member;
};
template <class T>
NamedField<T> Named(std::string_view name, T& member) {
  return {name, member};
}
template <class T>
RequiredField<T> Required(T& member) {
  return {{}, member};
}
template <class T>
RequiredField<T> Required(std::string_view name, T& member) {
  return {name, member};
}

// Creates a Field for each member in a FIELDS line. `sample` is any instance of the record.
template <class Record>
class FieldCollector {
public:
  FieldCollector(Record& sample, std::vector<Field>& fields)
      : sampleAddress(reinterpret_cast<char*>(&sample)), fields(fields) {}

  template <class T>
  void operator()(std::string_view name, T& member) {
    Add(name, name, member, false);
  }
  template <class T>
  void operator()(std::string_view name, NamedField<T> named) {
    Add(MemberName(name), named.name, named.member, false);
  }
  template <class T>
  void operator()(std::string_view name, RequiredField<T> required) {
    Add(MemberName(name), required.name.empty() ? MemberName(name) : required.name, required.member, true);
  }

private:
  // Extracts the member's name from the text of a FIELDS argument, such as `Named("asset", PrefabName)`.
  static std::string_view MemberName(std::string_view text) {
    text = text.substr(0, text.find_last_of(')'));
    return text.substr(text.find_last_of(" ,(") + 1);
  }
  template <class T>
  void Add(std::string_view name, std::string_view jsonName, T& member, bool isRequired) {
    auto offset = size_t(reinterpret_cast<char*>(&member) - sampleAddress);
    fields.push_back({name, jsonName, offset, &TypeOf<T>(), isRequired});
  }
  template <class T>
  void Add(std::string_view name, std::string_view jsonName, RequiredRef<T>& member, bool) {
    Add(name, jsonName, static_cast<Ref<T>&>(member), true);
  }
  char* sampleAddress;
  std::vector<Field>& fields;
};

template <class Record>
concept HasAfterRead = requires(Record& record, JsonView json) {
  record.AfterRead(json);
};

template <class Record>
const Fields& Fields::Of() {
  static const Fields result = [] {
    Fields fields;
    auto sample = std::make_unique<Record>();
    FieldCollector<Record> collect(*sample, fields.fields);
    sample->VisitFields(collect);
    for (const Field& field : fields.fields) fields.requiredCount += field.IsRequired;
    if constexpr (HasAfterRead<Record>) {
      fields.afterRead = [](void* record, JsonView json) { static_cast<Record*>(record)->AfterRead(json); };
    }
    return fields;
  }();
  return result;
}

// Reads a member of an object, or an item of a list. `name` is its name or index, which is added to the path in error
// messages. If ReadOptions::Problems is set, errors are collected there instead of being thrown.
void ReadNested(std::string_view name, const ValueType& type, void* value, JsonView json, const ReadOptions& options);

// Type-erased access to lists and tables, so that the functions below are compiled only once instead of once for each
// element type.
struct ListAccess {
  const ValueType& (*Item)();
  void* (*AddItem)(void* list);
  size_t (*Size)(const void* list);
  const void* (*At)(const void* list, size_t index);
  void (*Clear)(void* list);
};
struct TableAccess {
  const ValueType& (*Item)();
  void* (*GetOrAdd)(void* table, std::string_view key);
  size_t (*Size)(const void* table);
  std::string (*Key)(const void* table, size_t index);
  const void* (*At)(const void* table, size_t index);
  void (*Clear)(void* table);
};
int64_t ReadEnum(JsonView json, std::span<const std::string_view> names);
int ReadTableKey(std::string_view key);
void ReadList(void* list, const ListAccess& access, JsonView json, const ReadOptions& options);
Json WriteList(const void* list, const ListAccess& access, const WriteOptions& options);
void CopyList(void* to, const void* from, const ListAccess& access);
void ReadTable(void* table, const TableAccess& access, JsonView json, const ReadOptions& options);
Json WriteTable(const void* table, const TableAccess& access, const WriteOptions& options);
void CopyTable(void* to, const void* from, const TableAccess& access);

template <class T>
class ValueTypeBase : public ValueType {
public:
  void Copy(void* to, const void* from) const override {
    if constexpr (std::is_copy_assignable_v<T>) *static_cast<T*>(to) = *static_cast<const T*>(from);
  }

protected:
  static T& As(void* value) { return *static_cast<T*>(value); }
  static const T& As(const void* value) { return *static_cast<const T*>(value); }
};

template <class T>
class ValueTypeOf;  // Specialised below for each kind of type. The engine adds more specialisations.

template <class T>
concept HasFields = requires(T& value) {
  value.VisitFields([](auto&&...) {});
};

template <HasFields T>
class ValueTypeOf<T> : public ValueTypeBase<T> {
public:
  // Copies field by field instead of assigning the whole record, because the ValueType of a field, or of a field nested
  // in it, can override Copy.
  void Copy(void* to, const void* from) const override {
    if constexpr (HasAfterRead<T>) ValueTypeBase<T>::Copy(to, from);  // Also copies members set by AfterRead.
    Fields::Of<T>().Copy(to, from);
  }
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    Fields::Of<T>().Read(value, json, options);
  }
  Json Write(const void* value, const WriteOptions& options) const override {
    return Fields::Of<T>().Write(value, options);
  }
};

template <class T>
requires std::is_enum_v<T>
class ValueTypeOf<T> : public ValueTypeBase<T> {
public:
  void Read(void* value, JsonView json, const ReadOptions&) const override {
    this->As(value) = static_cast<T>(ReadEnum(json, EnumNames(T())));
  }
  Json Write(const void* value, const WriteOptions& options) const override {
    T written = this->As(value);
    return options.HasEnumNames ? Json(NameOf(written)) : Json(int(written));
  }
};

template <class T>
class ValueTypeOf<std::vector<T>> : public ValueTypeBase<std::vector<T>> {
  using List = std::vector<T>;
  static constexpr ListAccess access = {
      []() -> const ValueType& { return TypeOf<T>(); },
      [](void* list) -> void* { return &static_cast<List*>(list)->emplace_back(); },
      [](const void* list) { return static_cast<const List*>(list)->size(); },
      [](const void* list, size_t index) -> const void* { return &(*static_cast<const List*>(list))[index]; },
      [](void* list) { static_cast<List*>(list)->clear(); }};

public:
  void Copy(void* to, const void* from) const override {
    if constexpr (std::is_class_v<T> && !std::is_same_v<T, std::string>) CopyList(to, from, access);
    else ValueTypeBase<List>::Copy(to, from);
  }
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    ReadList(value, access, json, options);
  }
  Json Write(const void* value, const WriteOptions& options) const override {
    return WriteList(value, access, options);
  }
};

template <class K, class V>
class ValueTypeOf<Lib::DbDictionary<K, V>> : public ValueTypeBase<Lib::DbDictionary<K, V>> {
  using Table = Lib::DbDictionary<K, V>;
  static constexpr TableAccess access = {
      []() -> const ValueType& { return TypeOf<V>(); },
      [](void* table, std::string_view key) -> void* {
        if constexpr (std::is_same_v<K, std::string>) return &static_cast<Table*>(table)->GetOrAdd(key);
        else return &static_cast<Table*>(table)->GetOrAdd(static_cast<K>(ReadTableKey(key)));
      },
      [](const void* table) { return static_cast<const Table*>(table)->Size(); },
      [](const void* table, size_t index) {
        return Lib::KeyToString(static_cast<const Table*>(table)->begin()[std::ptrdiff_t(index)].first);
      },
      [](const void* table, size_t index) -> const void* {
        return &static_cast<const Table*>(table)->begin()[std::ptrdiff_t(index)].second;
      },
      [](void* table) { static_cast<Table*>(table)->Clear(); }};

public:
  void Copy(void* to, const void* from) const override { CopyTable(to, from, access); }
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    ReadTable(value, access, json, options);
  }
  Json Write(const void* value, const WriteOptions& options) const override {
    return WriteTable(value, access, options);
  }
};

template <class K, class V>
class ValueTypeOf<std::map<K, V>> : public ValueTypeBase<std::map<K, V>> {
  using Table = std::map<K, V>;
  static constexpr TableAccess access = {
      []() -> const ValueType& { return TypeOf<V>(); },
      [](void* table, std::string_view key) -> void* {
        if constexpr (std::is_same_v<K, std::string>) return &(*static_cast<Table*>(table))[std::string(key)];
        else return &(*static_cast<Table*>(table))[static_cast<K>(ReadTableKey(key))];
      },
      [](const void* table) { return static_cast<const Table*>(table)->size(); },
      [](const void* table, size_t index) {
        return Lib::KeyToString(std::next(static_cast<const Table*>(table)->begin(), std::ptrdiff_t(index))->first);
      },
      [](const void* table, size_t index) -> const void* {
        return &std::next(static_cast<const Table*>(table)->begin(), std::ptrdiff_t(index))->second;
      },
      [](void* table) { static_cast<Table*>(table)->clear(); }};

public:
  void Copy(void* to, const void* from) const override { CopyTable(to, from, access); }
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    ReadTable(value, access, json, options);
  }
  Json Write(const void* value, const WriteOptions& options) const override {
    return WriteTable(value, access, options);
  }
};

// A container that is serialised as a list of T::Item. T::Add returns false if an item conflicts with an earlier one,
// for example because both have the same ID.
template <class T>
class SerializedAsList : public ValueTypeBase<T> {
  using List = std::vector<typename T::Item>;

public:
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    List list;
    TypeOf<List>().Read(&list, json, options);
    this->As(value) = T();
    for (size_t i = 0; i < list.size(); i++) {
      if (!this->As(value).Add(std::move(list[i]))) throw JsonError("item " + std::to_string(i) + " is a duplicate");
    }
  }
  Json Write(const void* value, const WriteOptions& options) const override {
    List list = this->As(value).Items();
    return TypeOf<List>().Write(&list, options);
  }
};

// An unset value is written as null, and null is read as an unset value.
template <class Holder, class T>
class OptionalType : public ValueTypeBase<Holder> {
public:
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    Holder& holder = this->As(value);
    if (json.IsNull()) {
      holder = {};
      return;
    }
    if constexpr (std::is_same_v<Holder, std::optional<T>>) {
      TypeOf<T>().Read(&holder.emplace(), json, options);
    } else {
      auto object = std::make_shared<std::remove_const_t<T>>();
      TypeOf<std::remove_const_t<T>>().Read(object.get(), json, options);
      holder = std::move(object);
    }
  }
  Json Write(const void* value, const WriteOptions& options) const override {
    const Holder& holder = this->As(value);
    return holder ? TypeOf<std::remove_const_t<T>>().Write(&*holder, options) : Json();
  }
};
template <class T>
class ValueTypeOf<std::optional<T>> : public OptionalType<std::optional<T>, T> {};
template <class T>
class ValueTypeOf<std::shared_ptr<T>> : public OptionalType<std::shared_ptr<T>, T> {};

template <class T>
const ValueType& TypeOf() {
  static const ValueTypeOf<T> type;
  return type;
}
template <>
const ValueType& TypeOf<bool>();
template <>
const ValueType& TypeOf<uint8_t>();
template <>
const ValueType& TypeOf<int>();
template <>
const ValueType& TypeOf<int64_t>();
template <>
const ValueType& TypeOf<float>();
template <>
const ValueType& TypeOf<double>();
template <>
const ValueType& TypeOf<std::string>();
template <>
const ValueType& TypeOf<Json>();
template <>
const ValueType& TypeOf<std::vector<bool>>();

#define FIELDS(...)                                     \
  template <class Visitor>                              \
  void VisitFields([[maybe_unused]] Visitor&& visit) {  \
    __VA_OPT__(FIELDS_EXPAND(FIELDS_EACH(__VA_ARGS__))) \
  }
#define FIELDS_WITH_BASE(Base, ...)                     \
  template <class Visitor>                              \
  void VisitFields(Visitor&& visit) {                   \
    Base::VisitFields(visit);                           \
    __VA_OPT__(FIELDS_EXPAND(FIELDS_EACH(__VA_ARGS__))) \
  }
#define FIELDS_EACH(member, ...) \
  visit(#member, member);        \
  __VA_OPT__(FIELDS_AGAIN FIELDS_PARENS(__VA_ARGS__))
#define FIELDS_AGAIN() FIELDS_EACH
#define FIELDS_PARENS ()
#define FIELDS_EXPAND(...) FIELDS_EXPAND3(FIELDS_EXPAND3(FIELDS_EXPAND3(FIELDS_EXPAND3(__VA_ARGS__))))
#define FIELDS_EXPAND3(...) FIELDS_EXPAND2(FIELDS_EXPAND2(FIELDS_EXPAND2(FIELDS_EXPAND2(__VA_ARGS__))))
#define FIELDS_EXPAND2(...) FIELDS_EXPAND1(FIELDS_EXPAND1(FIELDS_EXPAND1(FIELDS_EXPAND1(__VA_ARGS__))))
#define FIELDS_EXPAND1(...) __VA_ARGS__
