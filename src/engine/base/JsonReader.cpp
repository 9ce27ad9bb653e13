/*
 * Fills objects from JSON by following their field tables, with simdjson as the parser.
 * Reader::Value switches on the kind of a Type and comes back to itself for the parts, while
 * virtual methods cover what the two forms write differently: SharedReader the exchanged JSON,
 * ContentReader the files written by people. A Place is handed down with each value, so that Fail
 * can say where the fault lies. ReadRecords makes its objects through ReadRecord, and asks Syntax
 * for a line when parsing fails. Elements belong to the thread's one parser and last until its
 * next parse.
 */
#include "engine/base/Json.h"
#include "engine/base/ValuePlace.h"
#include <algorithm>
#include <bitset>
#include <charconv>
#include <simdjson.h>

namespace {

using simdjson::dom::element;
using Place = ValuePlace;

// What a text from outside may ask for. An account of thousands of powerstones stays far below.
constexpr size_t MAX_SIZE = 64 << 20, MAX_PARTS = 250'000;
// Compared with the depth of a Place when a record is read, and with the nesting that Syntax
// follows.
constexpr int MAX_DEPTH = 128;
// The size of the bitset in ContentReader::Members, which has one bit for each field of a class.
constexpr size_t MAX_FIELDS = 512;  // FIELDS takes fewer

// Checks nothing: the caller must have learnt from the Type what the pointer leads to.
template <class T> T& As(void* value) { return *static_cast<T*>(value); }

// At the root the place has no text, and the message stands without a colon before it.
[[noreturn]] void Fail(const Place& place, std::string_view what) {
    std::string text = place.Text();
    throw JsonError((text.empty() ? text : text + ": ").append(what));
}

// With `quote` texts and numbers are shown as they were written, which helps whoever wrote them;
// without it only their kind is named.
std::string Describe(element found, bool quote) {
    switch (found.type()) {
    case simdjson::dom::element_type::ARRAY: return "a list";
    case simdjson::dom::element_type::OBJECT: return "an object";
    case simdjson::dom::element_type::BOOL: return found.get_bool().value_unsafe() ? "true" : "false";
    case simdjson::dom::element_type::NULL_VALUE: return "null";
    case simdjson::dom::element_type::STRING:
        return quote ? '"' + std::string(found.get_string().value_unsafe()) + '"' : "a text";
    default: return quote ? simdjson::minify(found) : "a number";
    }
}

// How many letters must be added, dropped or changed to make one name of the other, ignoring case.
// One row of the usual table is enough: `before` keeps the value diagonally above, which the row
// has already overwritten. "nmae" is 2 away from "name".
size_t Distance(std::string_view a, std::string_view b) {
    std::vector<size_t> row(b.size() + 1);
    for (size_t j = 0; j < row.size(); j++)
        row[j] = j;
    for (size_t i = 0; i < a.size(); i++) {
        size_t before = row[0]++;
        for (size_t j = 0; j < b.size(); j++) {
            size_t changed = before + (tolower(a[i]) != tolower(b[j]));
            before = row[j + 1];
            row[j + 1] = std::min({changed, row[j] + 1, row[j + 1] + 1});
        }
    }
    return row.back();
}

// Picks the nearest known name, the first one on a tie. Beyond 2 plus a third of the wrong word's
// length it says nothing: for 6 letters, up to 4 changes still count as a slip.
template <class List, class Name> std::string Suggestion(std::string_view wrong, const List& list, Name name) {
    std::string_view best;
    for (auto& entry : list)
        if (std::string_view known = name(entry); best.empty() || Distance(wrong, known) < Distance(wrong, best))
            best = known;
    return best.empty() || Distance(wrong, best) > 2 + wrong.size() / 3 ? "" : ". Is it \"" + std::string(best) + "\"?";
}

// What both forms share: numbers, texts, containers and the limit on parts. A derived reader fills
// in the pure virtual methods and may narrow the two protected fields in its constructor. Since
// `_parts` is used up while reading, a reader serves one text.
class Reader {
public:
    virtual ~Reader() = default;
    void Value(const Type& type, void* value, element from, const Place& place);

protected:
    // Never returns, so methods with a result can end in it.
    [[noreturn]] void Expected(const char* what, element found, const Place& place) const {
        Fail(place, std::string("expected ") + what + ", found " + Describe(found, _forPeople));
    }
    template <class Number> Number Whole(element from, const Place& place) const;
    template <class Number = float> Number Real(element from, const Place& place) const;
    void Text(std::string& value, element from, const Place& place) const;
    simdjson::dom::object Object(element from, const Place& place) const;
    // Charges one part to the allowance and passes the pointer through, so it can wrap the call
    // that made the part. With an allowance of 3 the fourth part fails.
    void* Part(void* made, const Place& place) {
        if (_parts-- == 0)
            Fail(place, "too many parts");
        return made;
    }
    void Map(const Type& type, void* value, simdjson::dom::object from, const Place& place);

    // Where the two forms differ.
    virtual void Record(const Class& record, void* object, element from, const Place& place) = 0;
    // Enumerations are read and stored through an int, whatever their own type is called.
    virtual void Enum(const EnumNames& names, int& value, element from, const Place& place) = 0;
    virtual void Reference(std::string& id, element from, const Place& place) = 0;
    // Fills `count` floats lying in a row; `names` has one letter for each, for a form that goes
    // by name.
    virtual void Components(float* values, const char* names, size_t count, element from, const Place& place) = 0;
    virtual void Presentation(const Type& type, void* value, element from, const Place& place) = 0;
    virtual simdjson::dom::array List(element from, const Place& place) = 0;
    // A map whose keys are references, which the two forms write in different shapes.
    virtual void Pairs(const Type& type, void* value, element from, const Place& place) = 0;
    // The class that the text itself asks for, or null to leave the choice to the type.
    virtual const Class* MadeFor(const Type&, element) const { return nullptr; }

    bool _forPeople = false;
    // Without a limit unless a derived reader sets one.
    size_t _parts = SIZE_MAX;

private:
    void Held(const Type& type, void* value, element from, const Place& place);
    void Elements(const Type& type, void* value, element from, const Place& place);
};

simdjson::dom::object Reader::Object(element from, const Place& place) const {
    simdjson::dom::object object;
    if (from.get(object))
        Expected("an object", from, place);
    return object;
}

// JSON has no sign for what isn't finite, so three texts stand for it. A number that becomes
// infinite only when narrowed, like 1e300 as a float, is refused.
template <class Number> Number Reader::Real(element from, const Place& place) const {
    if (double number; !from.get(number)) {
        const auto rounded = Number(number);  // the largest float is written a little larger than it is
        if (std::isinf(rounded))
            Expected("a smaller number", from, place);
        return rounded;
    }
    if (std::string_view text; !from.get(text)) {
        if (text == "NaN")
            return NAN;
        if (text == "Infinity")
            return INFINITY;
        if (text == "-Infinity")
            return -INFINITY;
    }
    Expected("a number", from, place);
}

// Takes a number with a fraction part too, if that is zero: 3.0 is 3, and 3.5 is refused. Up to
// 1e15 a double still holds each whole number exactly.
template <class Number> Number Reader::Whole(element from, const Place& place) const {
    int64_t number = 0;
    if (double real; from.get(number)) {
        if (from.get(real) || std::abs(real) > 1e15 || real != std::floor(real))
            Expected("a whole number", from, place);
        number = int64_t(real);
    }
    // Narrowing and comparing finds what doesn't fit: 3000000000 as a 32-bit int comes back as
    // -1294967296.
    if (number != Number(number))
        Expected("a smaller number", from, place);
    return Number(number);
}

// Null reads as an empty text. The characters are copied, because the view points into the
// parser's memory, which the next parse reuses.
void Reader::Text(std::string& value, element from, const Place& place) const {
    std::string_view text;
    if (from.get(text) && !from.is_null())
        Expected("a text", from, place);
    value.clear();
    value.append(text);
}

// In each caller a jump of its own, which the processor guesses better.
[[gnu::always_inline]] inline void Reader::Value(const Type& type, void* value, element from, const Place& place) {
    // Each case overwrites the value or clears it first, except records, which may keep the fields
    // that the text doesn't mention.
    switch (type.kind) {
    case Kind::Bool:
        if (from.get(As<bool>(value)))
            Expected("true or false", from, place);
        return;
    case Kind::Int: As<int>(value) = Whole<int>(from, place); return;
    case Kind::Long: As<int64_t>(value) = Whole<int64_t>(from, place); return;
    case Kind::Float: As<float>(value) = Real<float>(from, place); return;
    case Kind::Double: As<double>(value) = Real<double>(from, place); return;
    case Kind::String: return Text(As<std::string>(value), from, place);
    case Kind::Enum: return Enum(type.names(), As<int>(value), from, place);
    case Kind::Vector: return Components(static_cast<float*>(value), "xyzw", type.parts, from, place);
    case Kind::Reference:
        // Cleared before the null check, so that null, or an object without an id, leaves an empty
        // reference.
        type.clear(value);
        if (!from.is_null())
            Reference(As<std::string>(value), from, place);
        return;
    case Kind::Record:
        // Stops the recursion before a deeply nested text can use up the stack.
        if (place.depth > MAX_DEPTH)
            Fail(place, "nested too deeply");
        return Record(*type.record, value, from, place);
    case Kind::Pointer:
    // Null empties the holder; otherwise Held makes the content first and then reads into it.
    case Kind::Optional: return from.is_null() ? type.clear(value) : Held(type, value, from, place);
    case Kind::List:
    case Kind::Set:
    case Kind::Map:
        // Reading replaces a container and doesn't add to it; null leaves it empty.
        type.clear(value);
        if (!from.is_null())
            Elements(type, value, from, place);
        return;
    default: return Presentation(type, value, from, place);
    }
}

// Makes what a pointer or optional holds, then fills it. A class named by the text comes first,
// and its own fields are read; otherwise the type makes its usual content, and a null from it
// means there is nothing that could be made.
void Reader::Held(const Type& type, void* value, element from, const Place& place) {
    if (const Class* made = type.classOf ? MadeFor(type, from) : nullptr)
        return Record(*made, Part(type.emplaceAs(value, *made), place), from, place);
    void* held = type.emplace(value, nullptr);
    if (!held)
        Fail(place, "has no class");
    Value(*type.element, Part(held, place), from, place);
}

void Reader::Elements(const Type& type, void* value, element from, const Place& place) {
    if (type.kind == Kind::Map) {
        // Reference keys have a shape of their own in each form, so they leave before Map is
        // tried.
        if (type.key->kind == Kind::Reference)
            return Pairs(type, value, from, place);
        return Map(type, value, Object(from, place), place);
    }
    size_t index = 0;
    simdjson::dom::array list = List(from, place);
    // Never reserves for more entries than the allowance still permits, however long the list is.
    if (type.reserve)
        type.reserve(value, std::min(list.size(), _parts));
    for (element part : list) {
        // Counts the skipped nulls too, so that the index in a message fits the text.
        Place at{&place, {}, index++};
        if (type.element->constant && part.is_null())
            continue;  // a list of shared records has no gaps: whoever walks it needn't ask
        if (type.kind == Kind::List) {
            // A list element is made in its final place and read there, without a copy.
            Value(*type.element, Part(type.emplace(value, nullptr), at), part, at);
            continue;
        }
        // A set must know its key before it can take it in, so the element is read into a local
        // first: a string for texts, an int for other kinds.
        std::string text;
        int number = 0;
        bool isText = type.element->kind == Kind::String;
        void* key = isText ? static_cast<void*>(&text) : &number;
        Value(*type.element, key, part, at);
        Part(type.emplace(value, key), at);
    }
}

// Turns each member's name into a key: as text, as the name of an enumeration value, or as a whole
// number. In the content form an enumeration key must be a name; in the shared form "3" is
// accepted as well.
void Reader::Map(const Type& type, void* value, simdjson::dom::object from, const Place& place) {
    std::string text;
    int number = 0;
    type.reserve(value, std::min(from.size(), _parts));
    for (auto [name, part] : from) {
        // In the shared form this member names the container's class and is no entry.
        if (name == "$type" && !_forPeople)
            continue;
        Place at{&place, name};
        // Points to the number unless the key is a text; the branches below fill whichever one it
        // points to.
        const void* key = &number;
        if (type.key->kind == Kind::String || type.key->kind == Kind::Reference) {
            text.assign(name);
            key = &text;
        } else if (const int* known = type.key->kind == Kind::Enum ? type.key->names().ValueOf(name) : nullptr)
            number = *known;
        else if (auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
                 error != std::errc() || end != name.data() + name.size() || (_forPeople && type.key->kind == Kind::Enum))
            Fail(at, type.key->kind == Kind::Enum
                         ? "no such key" + Suggestion(name, type.key->names().Entries,
                                                      [](auto& entry) { return std::string_view(entry.first); })
                         : "the key must be a whole number");
        // The entry is made first and its value read in place.
        Value(*type.element, Part(type.emplace(value, key), at), part, at);
    }
}

/// The JSON shared with the server: what it doesn't know is ignored.
class SharedReader : public Reader {
public:
    // `ours` lifts the limit on parts and lets each "$type" choose a class.
    explicit SharedReader(bool ours)
        : _ours(ours) {
        if (!ours)
            _parts = MAX_PARTS;
    }

private:
    void Record(const Class& record, void* object, element from, const Place& place) override {
        // Null means a record with its initial values. The object belongs to someone else and
        // can't be replaced, so the fields of a fresh one are copied over it.
        if (from.is_null()) {
            void* fresh = record.create();
            CopyFields(record, object, fresh);
            return record.destroy(fresh);
        }
        const FieldList& fields = AllFields(record);
        const Field* next = fields.Fields.data();
        for (auto [name, part] : Object(from, place))
            if (const Field* field = name == "$type" ? nullptr : fields.Find(name, next); field && !(field->marks & NOT_THERE)) {
                // Holds for this field's value and is put back for the next field. It reaches
                // through lists and pointers, but a record further down sets it again for each of
                // its own fields.
                bool outer = std::exchange(_keepsClasses, field->marks & KEEPS_CLASSES);
                Value(*field->type, static_cast<char*>(object) + field->offset, part, {&place, field->Name()});
                _keepsClasses = outer;
            }
    }

    // Null, which leads Held to the type's usual content, unless classes count here and the text
    // names one.
    const Class* MadeFor(const Type& type, element from) const override {
        std::string_view name;
        if ((!_ours && !_keepsClasses) || from["$type"].get(name))
            return nullptr;
        // Cuts the assembly and the namespace from the name: "Game.Data.UnitData, Game" becomes
        // "UnitData". A plus sign, which separates nested classes, ends the prefix too.
        name = name.substr(0, name.find(','));
        const Class* named = Class::Find(name.substr(name.find_last_of(".+") + 1));
        // The class must be known, possible to make, and derived from what the pointer may hold;
        // otherwise the name is ignored.
        return named && named->create && named->Is(*type.element->record) ? named : nullptr;
    }

    // A number is taken as it is, even if no name belongs to it. A name has to be known.
    void Enum(const EnumNames& names, int& value, element from, const Place& place) override {
        std::string_view name;
        if (from.get(name)) {
            value = Whole<int>(from, place);
            return;
        }
        const int* known = names.ValueOf(name);
        if (!known)
            Fail(place, "unknown name");
        value = *known;
    }

    // The id lies in an object under "_guid"; without that member `id` stays as the caller left
    // it, which is empty in both callers.
    void Reference(std::string& id, element from, const Place& place) override {
        if (element guid; !Object(from, place)["_guid"].get(guid))
            Text(id, guid, {&place, "_guid"});
    }

    void Components(float* values, const char* names, size_t count, element from, const Place& place) override {
        auto object = Object(from, place);
        for (size_t i = 0; i < count; i++) {
            element part;
            // A component that isn't given is 0.
            values[i] = object[std::string_view(names + i, 1)].get(part) ? 0 : Real(part, place);
        }
    }

    void Presentation(const Type& type, void* value, element from, const Place& place) override {
        if (type.kind != Kind::Color)
            Fail(place, "has no form here");
        // Relies on the four floats of a colour lying in a row from r to a.
        Components(&As<Color>(value).r, "rgba", 4, from, place);
    }

    // Accepts a bare list, or one wrapped in an object that has its class beside "$values".
    simdjson::dom::array List(element from, const Place& place) override {
        if (element values; from.is_object() && !from["$values"].get(values))
            from = values;
        simdjson::dom::array list;
        if (from.get(list))
            Expected("a list", from, place);
        return list;
    }

    // Written as a list of pairs, [[{"_guid": "a"}, 1], ...], because an object can't be the name
    // of a member.
    void Pairs(const Type& type, void* value, element from, const Place& place) override {
        size_t index = 0;
        for (element part : List(from, place)) {
            Place at{&place, {}, index++};
            simdjson::dom::array pair = List(part, at);
            if (pair.size() != 2)
                Expected("a pair", part, at);
            std::string id;
            // A null key becomes the empty id.
            if (element key = pair.at(0).value_unsafe(); !key.is_null())
                Reference(id, key, at);
            Value(*type.element, Part(type.emplace(value, &id), at), pair.at(1).value_unsafe(), at);
        }
    }

    bool _ours, _keepsClasses = false;
};

/// The content form: written by people, so that nothing in it may be unknown.
class ContentReader : public Reader {
public:
    // Quotes wrong values in messages and makes Map strict about enumeration names.
    ContentReader() { _forPeople = true; }

    // Reads the members into an existing object. `skipFirst` passes over the pair of class and id
    // that begins a record in a file, which ReadRecord has already used.
    void Members(const Class& record, void* object, simdjson::dom::object from, const Place& place, bool skipFirst) {
        const FieldList& fields = AllFields(record);
        std::bitset<MAX_FIELDS> given;
        const Field* next = fields.Fields.data();
        for (auto [name, part] : from) {
            if (std::exchange(skipFirst, false))
                continue;
            const Field* field = fields.Find(name, next);
            if (!field)
                Fail(place, std::string(record.name) + " has no field \"" + std::string(name) + '"' +
                                Suggestion(name, fields.Fields, [](const Field& known) { return known.Name(); }));
            Place at{&place, field->Name()};
            // The distance from the first field is its index, here and in the bitset. Without this
            // check a second value would silently replace the first.
            if (given[size_t(field - fields.Fields.data())])
                Fail(at, "given twice");
            given[size_t(field - fields.Fields.data())] = true;
            Value(*field->type, static_cast<char*>(object) + field->offset, part, at);
        }
    }

private:
    void Record(const Class& record, void* object, element from, const Place& place) override {
        // A class for which OnlyList gives a field may be written as that list alone, without
        // braces and name.
        if (const Field* list = from.is_array() ? AllFields(record).OnlyList() : nullptr)
            return Value(*list->type, static_cast<char*>(object) + list->offset, from, place);
        Members(record, object, Object(from, place), place, false);
    }

    // Numbers are refused here: people are to write the name, and a near miss gets a suggestion.
    void Enum(const EnumNames& names, int& value, element from, const Place& place) override {
        std::string_view name;
        if (from.get(name))
            Expected("a name", from, place);
        const int* known = names.ValueOf(name);
        if (!known)
            Fail(place, "there is no \"" + std::string(name) + '"' +
                            Suggestion(name, names.Entries, [](auto& entry) { return std::string_view(entry.first); }));
        value = *known;
    }

    void Reference(std::string& id, element from, const Place& place) override { Text(id, from, place); }

    // Goes by position, [1, 2, 3], so the names aren't needed, and the count must match exactly.
    void Components(float* values, const char*, size_t count, element from, const Place& place) override {
        simdjson::dom::array list = List(from, place);
        if (list.size() != count)
            Fail(place, "expected " + std::to_string(count) + " numbers");
        for (element part : list)
            *values++ = Real(part, place);
    }

    void Presentation(const Type& type, void* value, element from, const Place& place) override {
        if (type.kind == Kind::Asset)
            Text(As<AssetReference>(value).Path, from, place);
        else if (type.kind == Kind::Color)
            ReadColor(As<Color>(value), from, place);
        else if (type.kind == Kind::Curve)
            ReadCurve(As<Curve>(value), from, place);
        else if (type.kind == Kind::Gradient)
            ReadGradient(As<Gradient>(value), from, place);
        else
            Fail(place, "can't be written in a record");
    }

    void ReadColor(Color& color, element from, const Place& place) {
        std::string_view text;
        if (from.get(text) || !Color::Parse(text, color))
            Expected("a colour like \"#7A2B2E\"", from, place);
    }

    // A single number is a constant curve. Otherwise each key is [time, value], or four numbers
    // that give the whole key.
    void ReadCurve(Curve& curve, element from, const Place& place) {
        curve.Keys.clear();
        if (from.is_number()) {
            curve = Curve::Constant(Real(from, place));
            return;
        }
        std::vector<const float*> own;
        Curve given;
        for (element part : List(from, place)) {
            Place at{&place, {}, given.Keys.size()};
            Curve::Key& key = given.Keys.emplace_back();
            // A key that hasn't 2 parts is read as 4, so one with 3 fails with "expected 4
            // numbers".
            Components(&key.Time, "", List(part, at).size() == 2 ? 2 : 4, part, at);
            // At first the curve gets times and values only, while `given` keeps what was written.
            curve.Keys.push_back({key.Time, key.Value});
            // Compares with the key before it; equal times are allowed.
            if (given.Keys.size() > 1 && key.Time < given.Keys.rbegin()[1].Time)
                Fail(at, "the keys must be in the order of their times");
        }
        // Has to run before the loop below, which puts the keys with four numbers back whole. In
        // the other order it could change what was written out.
        curve.Straighten();
        size_t index = 0;
        for (element part : List(from, place)) {
            if (List(part, place).size() == 4)
                curve.Keys[index] = given.Keys[index];
            index++;
        }
    }

    // Each key is a pair such as [0.5, "#7A2B2E"].
    void ReadGradient(Gradient& gradient, element from, const Place& place) {
        gradient.Keys.clear();
        for (element part : List(from, place)) {
            Place at{&place, {}, gradient.Keys.size()};
            simdjson::dom::array key = List(part, at);
            if (key.size() != 2)
                Fail(at, "expected a time and a colour");
            auto& made = gradient.Keys.emplace_back();
            made.Time = Real(key.at(0).value_unsafe(), at);
            ReadColor(made.Value, key.at(1).value_unsafe(), at);
        }
    }

    // Only a bare list: the "$values" wrapping belongs to the shared form.
    simdjson::dom::array List(element from, const Place& place) override {
        simdjson::dom::array list;
        if (from.get(list))
            Expected("a list", from, place);
        return list;
    }

    // Here the ids are plain texts and can be member names, so an ordinary object does.
    void Pairs(const Type& type, void* value, element from, const Place& place) override {
        Map(type, value, Object(from, place), place);
    }
};

/// Finds the line where a text stops being JSON. People forget commas.
class Syntax {
public:
    explicit Syntax(std::string_view text)
        : _text(text) {}
    // Call it once, after the real parser has refused the text. This check is looser, so it may
    // find nothing, and then no line is given.
    std::string Fault() {
        if (Value(0)) {
            Skip();
            if (_at == _text.size())
                return "isn't valid JSON";
            _expected = "the end";
        }
        size_t line = 1 + size_t(std::count(_text.begin(), _text.begin() + std::ptrdiff_t(_at), '\n'));
        return "line " + std::to_string(line) + ": expected " + _expected;
    }

private:
    void Skip() {
        while (_at < _text.size() && strchr(" \t\r\n", _text[_at]))
            _at++;
    }
    // Skips blanks even if the character isn't there, which moves the position to the next sign.
    bool Take(char c) {
        Skip();
        return _at < _text.size() && _text[_at] == c ? ++_at : false;
    }
    // Notes what was missing and returns false, so that it can end a chain of conditions. The
    // pointer is kept, so `what` must outlive the object, as a literal does.
    bool Expect(const char* what) {
        _expected = what;
        return false;
    }
    // A line break ends the search, so a forgotten quote is reported on its own line and not at
    // the end of the file.
    bool String() {
        if (!Take('"'))
            return Expect("a text in quotes");
        for (; _at < _text.size() && _text[_at] != '\n'; _at++)
            if (_text[_at] == '\\')
                _at++;
            else if (_text[_at] == '"')
                return ++_at;
        // A backslash at the very end steps one past the text; this brings the position back.
        _at = std::min(_at, _text.size());
        return Expect("a quote at the end of the text");
    }
    bool Value(int depth) {
        Skip();
        if (depth > MAX_DEPTH)
            return Expect("less nesting");
        if (_at < _text.size() && _text[_at] == '"')
            return String();
        for (auto [open, close] : {std::pair('{', '}'), std::pair('[', ']')}) {
            if (!Take(open))
                continue;
            if (Take(close))
                return true;
            // After a comma another part must follow, so [1,] fails with "expected a value".
            do {
                if (open == '{' && !(String() && (Take(':') || Expect("a colon"))))
                    return false;
                if (!Value(depth + 1))
                    return false;
            } while (Take(','));
            return Take(close) || Expect(open == '{' ? "a comma or }" : "a comma or ]");
        }
        size_t start = _at;
        // Numbers, true, false and null are taken as one run of signs, without checking the word.
        while (_at < _text.size() && (isalnum(uint8_t(_text[_at])) || strchr("+-.", _text[_at])))
            _at++;
        return _at > start || Expect("a value");
    }

    std::string_view _text;
    size_t _at = 0;
    const char* _expected = "";
};

// One for each thread, so threads don't disturb each other, and its buffers are used again.
// Whatever was read from it must be finished with before the same thread parses again.
simdjson::dom::parser& Parser() {
    static thread_local simdjson::dom::parser parser;
    return parser;
}

// Takes a temporary reader, since its allowance of parts is meant for one text. A fault in the
// middle leaves `value` partly filled.
void Read(SharedReader&& reader, const Type& type, void* value, std::string_view text) {
    element root;
    if (auto error = Parser().parse(text.data(), text.size()).get(root))
        throw JsonError(simdjson::error_message(error));
    reader.Value(type, value, root, {});
}

}  // namespace

void ReadJson(const Type& type, void* value, std::string_view text) {
    // Checked before parsing, so that too long a text costs no memory.
    if (text.size() > MAX_SIZE)
        throw JsonError("the text is too long");
    Read(SharedReader(false), type, value, text);
}

void ReadOwnJson(const Type& type, void* value, std::string_view text) { Read(SharedReader(true), type, value, text); }

/// `number`: its place in the file's list, from 1; 0 if it stands alone.
static std::unique_ptr<VirtualRecord> ReadRecord(simdjson::dom::object from, const Class& base, size_t number) {
    // Always throws, so the code after each use can rely on its condition.
    auto fail = [&](const std::string& what) { throw JsonError(number ? Format("record {0}: {1}", number, what) : what); };
    if (from.size() == 0)
        fail("an empty record");
    // The order of members matters: the first one's name is the class and its value the id.
    auto first = *from.begin();
    const Class* made = Class::Find(first.key);
    std::string_view id;
    // `base` itself isn't accepted, only classes derived from it that can be made.
    if (!made || !made->Is(base) || !made->create || made == &base)
        fail("there is no kind of record \"" + std::string(first.key) +
             "\". Each begins with its kind and id, like {\"UnitData\": \"ravenna\", ...}");
    if (first.value.get(id) || id.empty())
        fail("the id of this " + std::string(first.key) + " must be a text");

    // Owned from here on, so that a fault among the members frees it.
    std::unique_ptr<VirtualRecord> record(static_cast<VirtualRecord*>(made->create()));
    // Needs the first field in the table to be a std::string.
    As<std::string>(reinterpret_cast<char*>(record.get()) + AllFields(*made).Fields.at(0).offset) = id;
    try {
        // Starts with an empty place, because the catch below names the record by class and id.
        ContentReader().Members(*made, record.get(), from, {}, true);
    } catch (const JsonError& error) {
        throw JsonError(std::string(first.key) + ' ' + std::string(id) + ": " + error.what());
    }
    return record;
}

// Errors gather their context on the way out: the field from Fail, the record from ReadRecord, the
// file here. The list is returned only if every record could be read.
std::vector<std::unique_ptr<VirtualRecord>> ReadRecords(std::string_view file, std::string_view text, const Class& base) {
    std::vector<std::unique_ptr<VirtualRecord>> records;
    try {
        element root;
        // Parses fast first and looks for the line only after a failure.
        if (Parser().parse(text.data(), text.size()).get(root))
            throw JsonError(Syntax(text).Fault());
        simdjson::dom::array list;
        simdjson::dom::object one;
        if (!root.get(one))
            records.push_back(ReadRecord(one, base, 0));
        else if (root.get(list))
            throw JsonError("expected a record or a list of them");
        else
            for (element part : list) {
                // The size plus one is the place in the list, because each part before this one
                // has added a record or ended the reading.
                if (part.get(one))
                    throw JsonError("record " + std::to_string(records.size() + 1) + ": expected an object, found " +
                                    Describe(part, true));
                records.push_back(ReadRecord(one, base, records.size() + 1));
            }
    } catch (const JsonError& error) {
        throw JsonError(std::string(file) + ": " + error.what());
    }
    return records;
}
