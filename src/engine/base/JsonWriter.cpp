/*
 * Turns values described by a Type into JSON text, in two forms. WriteJson gives the compact
 * shared form: SharedWriter recurses from Value through Record, List and Map, appending to one
 * string, with .NET type names if asked for. WriteRecord gives the content form, laid out for
 * reading: ContentValue and AddMembers build each part as a string of its own and drop members
 * that read the same as in a new object of the class, then Laid puts the parts on one line or
 * several. Both forms share AddText, AddNumber and KeyText.
 */
#include "engine/base/Json.h"
#include "engine/base/Sign.h"
#include <charconv>
#include <cmath>
#include <unordered_map>

namespace {

template <class T> const T& As(const void* value) { return *static_cast<const T*>(value); }

void AddText(std::string& out, std::string_view text) {
    out += '"';
    for (size_t at = 0; at < text.size();) {
        if (uint8_t(text[at]) >= 0x80) {  // one that is broken, from the clipboard perhaps, would make all unreadable
            const size_t from = at;
            // Next moves `at` past what it read. A sequence that begins at 0x80 or above can't be
            // a real question mark, so this answer marks a broken one.
            if (Sign::Next(text, at) == '?')
                out += '?';
            else
                out.append(text, from, at - from);
            continue;
        }
        const char c = text[at++];
        if (c == '"' || c == '\\')
            (out += '\\') += c;
        else if (c == '\n')
            out += "\\n";
        else if (uint8_t(c) < 32) {
            char code[8];
            snprintf(code, sizeof code, "\\u%04x", c);
            out += code;
        } else
            out += c;
    }
    out += '"';
}

/// With as many digits as it takes to read the same value.
template <class Number> void AddNumber(std::string& out, Number value) {
    if constexpr (std::is_floating_point_v<Number>) {
        if (!std::isfinite(value)) {
            // JSON has no number for these, so they go out as strings.
            out += std::isnan(value) ? "\"NaN\"" : value > 0 ? "\"Infinity\"" : "\"-Infinity\"";
            return;
        }
        if (value == 0 && std::signbit(value)) {
            out += "-0.0";  // "-0" would be read as a whole number, and lose its sign
            return;
        }
    }
    // The shortest form of a double takes at most 24 characters, so 32 are enough. to_chars sets
    // no terminator, hence the append up to its end pointer.
    char digits[32];
    out.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
}

// The key as bare text; callers quote it. An enum value without a name falls through to its
// number, as whole-number keys do.
std::string KeyText(const Type& type, const void* key) {
    std::string text;
    if (type.kind == Kind::String || type.kind == Kind::Reference)
        return As<std::string>(key);
    if (type.kind == Kind::Enum)
        if (auto* name = type.names().NameOf(As<int>(key)))
            return *name;
    AddNumber(text, As<int>(key));
    return text;
}

class SharedWriter {
public:
    explicit SharedWriter(bool classNames)
        : _classNames(classNames) {}
    void Value(const Type& type, const void* value, uint8_t marks = 0);

    std::string Out;

private:
    // What the callbacks given to Type::each work with: they capture nothing and get this through
    // the void pointer. `first` lives here so that it carries over from one element to the next.
    struct Walk {
        SharedWriter& writer;
        const Type& type;
        uint8_t marks;
        bool first;
    };

    void Real(const Type& type, const void* value);
    void Components(const float* values, const char* names, size_t count);
    void Record(const Class& record, const void* object, bool named);
    void Member(const Field& field, const void* object, bool& first);
    void List(const Type& type, const void* value, uint8_t marks);
    void Map(const Type& type, const void* value);
    bool IsAbove(const Type& type, const void* value) const;
    // To be called only when something is sure to follow, or a comma would be left with nothing
    // after it.
    void Separate(bool& first) {
        if (!first)
            Out += ',';
        first = false;
    }

    // Leaves the object open after "$type": the caller adds its own members, each with a comma in
    // front, and the closing brace.
    void BeginNamed(const Type& type) {
        Out += "{\"$type\":\"";
        AddName(type);
        AddAssembly(type);
        Out += '"';
    }
    void AddName(const Type& type);
    void AddAssembly(const Type& type);
    void AddArgument(const Type& type) {
        Out += '[';
        AddName(type);
        AddAssembly(type);
        Out += ']';
    }

    bool _classNames;
    std::vector<const void*> _above;  // the objects that are being written: a loop is left out
};

/// What a pointer or an optional stands for in a type's name.
const Type& Held(const Type& type) {
    if (type.kind == Kind::Pointer)
        return Held(*type.element);
    // Goes by the order of Kind: an optional of a kind before String, or of an enum, keeps its own
    // name and becomes a Nullable, while any other optional is named like what it holds. Moving
    // entries in Kind changes the names written here.
    return type.kind == Kind::Optional && type.element->kind >= Kind::String && type.element->kind != Kind::Enum
               ? Held(*type.element)
               : type;
}

void SharedWriter::AddName(const Type& named) {
    const Type& type = Held(named);
    switch (type.kind) {
    case Kind::Bool: Out += "System.Boolean"; return;
    case Kind::Int: Out += "System.Int32"; return;
    case Kind::Long: Out += "System.Int64"; return;
    case Kind::Float: Out += "System.Single"; return;
    case Kind::Double: Out += "System.Double"; return;
    case Kind::String: Out += "System.String"; return;
    case Kind::Enum:
        if (const char* space = type.names().Space; *space)
            (Out += space) += '.';
        Out += type.name;
        return;
    case Kind::Record: {
        const std::string& name = AllFields(*type.record).JsonName;
        // JsonName holds the class and its assembly, parted by the first comma: "Game.Unit,
        // Common" would give "Game.Unit" here and ", Common" in AddAssembly. The comma has to be
        // there, since AddAssembly's append throws when it starts from npos.
        Out.append(name, 0, name.find(','));
        return;
    }
    case Kind::List:
        if (type.array) {
            AddName(*type.element);
            Out += "[]";
            return;
        }
        Out += "System.Collections.Generic.List`1[";
        break;
    case Kind::Set: Out += "System.Collections.Generic.HashSet`1["; break;
    case Kind::Optional: Out += "System.Nullable`1["; break;
    case Kind::Map:
        // A map type with a name of its own is written by that name, without arguments.
        if (!type.name.empty()) {
            Out += type.name;
            return;
        }
        Out += "System.Collections.Generic.Dictionary`2[";
        // Only the key is added here; the value type follows after the switch, as the element does
        // for lists, sets and optionals.
        AddArgument(*type.key);
        Out += ',';
        break;
    default: Out += type.name; return;
    }
    // Each argument has its own brackets inside the outer pair, because the comma before its
    // assembly would otherwise read as the start of the next argument: [[System.String,
    // mscorlib]].
    AddArgument(*type.element);
    Out += ']';
}

void SharedWriter::AddAssembly(const Type& named) {
    const Type& type = Held(named);
    if (type.kind == Kind::Record) {
        const std::string& name = AllFields(*type.record).JsonName;
        Out.append(name, name.find(','));
    } else if (type.kind == Kind::Set) {
        Out += ", System.Core";
    } else {
        // A type without a name counts as one of the platform's, as does an enum in the System
        // namespace.
        bool platforms = type.name.empty() || (type.kind == Kind::Enum && type.names().Space == std::string_view("System"));
        Out += platforms ? ", mscorlib" : ", Common";
    }
}

void SharedWriter::Real(const Type& type, const void* value) {
    size_t start = Out.size();
    if (type.kind == Kind::Float)
        AddNumber(Out, As<float>(value));
    else
        AddNumber(Out, As<double>(value));
    // Keeps a real number from being read as a whole one: 3 becomes 3.0. Only the text from
    // `start` on is searched, as Out already holds everything before it. 1e+20 stays as it is, and
    // the quote in the search set spares "NaN" and the infinities.
    if (Out.find_first_of(".e\"", start) == std::string::npos)
        Out += ".0";
}

// Reads `count` floats that lie one after another in memory and names each by one letter, as in
// {"x":1.0,"y":0.0}. For a colour this relies on g, b and a following r.
void SharedWriter::Components(const float* values, const char* names, size_t count) {
    for (size_t i = 0; i < count; i++) {
        ((Out += i ? ",\"" : "{\"") += names[i]) += "\":";
        Real(*typeOf<float>, values + i);
    }
    Out += '}';
}

void SharedWriter::Value(const Type& type, const void* value, uint8_t marks) {
    switch (type.kind) {
    case Kind::Bool: Out += As<bool>(value) ? "true" : "false"; return;
    case Kind::Int:
    case Kind::Enum: AddNumber(Out, As<int>(value)); return;
    case Kind::Long: AddNumber(Out, As<int64_t>(value)); return;
    case Kind::Float:
    case Kind::Double: Real(type, value); return;
    case Kind::String:
        // Empty text stands for null unless the field's marks forbid it.
        if (auto& text = As<std::string>(value); text.empty() && !(marks & NEVER_NULL))
            Out += "null";
        else
            AddText(Out, text);
        return;
    case Kind::Vector: Components(static_cast<const float*>(value), "xyzw", type.parts); return;
    case Kind::Color: Components(&As<Color>(value).r, "rgba", 4); return;
    case Kind::Reference:
        if (As<std::string>(value).empty() && !(marks & NEVER_NULL)) {
            Out += "null";
            return;
        }
        if (_classNames) {
            BeginNamed(type);
            Out += ",\"_guid\":";
        } else
            Out += "{\"_guid\":";
        // Marks are not passed on, so an empty reference that may not be null itself still becomes
        // an object, with null as its "_guid".
        Value(*typeOf<std::string>, value);
        Out += '}';
        return;
    case Kind::Record: Record(*type.record, value, _classNames); return;
    case Kind::Pointer:
    case Kind::Optional:
        if (!type.size(value)) {
            Out += "null";
            return;
        }
        break;
    case Kind::List:
    case Kind::Set: List(type, value, marks); return;
    case Kind::Map: Map(type, value); return;
    default: throw std::logic_error("The shared JSON has no form for curves, assets and links");
    }
    // Reached only by a pointer or optional that holds something; `each` then hands over what is
    // held.
    Walk walk{*this, type, marks, true};
    type.each(value, &walk, [](void* context, const void*, void* held) {
        auto& [writer, type, marks, first] = *static_cast<Walk*>(context);
        if (!type.classOf)
            return writer.Value(*type.element, held, marks);
        const Class& record = type.classOf(held);
        writer._above.push_back(held);
        // With KEEPS_CLASSES the class is written just where it differs from the declared one,
        // even if class names are off; otherwise the writer's setting decides. The object stays in
        // _above until its members are done, so that IsAbove can find it from any depth.
        writer.Record(record, held, marks & KEEPS_CLASSES ? &record != type.element->record : writer._classNames);
        writer._above.pop_back();
    });
}

// True when the pointer leads back to an object still being written. Compares addresses, and only
// for pointers whose type has classOf, since no others are put into _above.
bool SharedWriter::IsAbove(const Type& type, const void* value) const {
    if (type.kind != Kind::Pointer || !type.classOf || _above.empty())
        return false;
    const void* held = nullptr;
    type.each(value, &held, [](void* context, const void*, void* element) { *static_cast<const void**>(context) = element; });
    return held && std::find(_above.begin(), _above.end(), held) != _above.end();
}

void SharedWriter::Member(const Field& field, const void* object, bool& first) {
    const void* value = static_cast<const char*>(object) + field.offset;
    // Decided before Separate, so that a member left out leaves no comma behind.
    if (field.marks & NOT_THERE || IsAbove(*field.type, value))
        return;
    Separate(first);
    ((Out += '"') += field.Name()) += "\":";
    Value(*field.type, value, field.marks);
}

void SharedWriter::Record(const Class& record, const void* object, bool named) {
    const FieldList& fields = AllFields(record);
    Out += '{';
    if (named)
        ((Out += "\"$type\":\"") += fields.JsonName) += '"';
    // After "$type" the first member needs a comma as well. The same flag runs on through
    // Repeated.
    bool first = !named;
    for (const Field& field : fields.Fields)
        Member(field, object, first);
    for (const Field& field : fields.Repeated)
        Member(field, object, first);
    Out += '}';
}

void SharedWriter::List(const Type& type, const void* value, uint8_t marks) {
    // With class names the list is wrapped, as in {"$type":"...","$values":[1,2]}; KEEPS_CLASSES
    // leaves it a plain array. The marks go on to the elements, so NEVER_NULL on a list also holds
    // for the strings in it.
    bool named = _classNames && !(marks & KEEPS_CLASSES);
    if (named) {
        BeginNamed(type);
        Out += ",\"$values\":";
    }
    Out += '[';
    Walk walk{*this, type, marks, true};
    type.each(value, &walk, [](void* context, const void*, void* element) {
        auto& [writer, type, marks, first] = *static_cast<Walk*>(context);
        if (writer.IsAbove(*type.element, element))
            return;
        writer.Separate(first);
        writer.Value(*type.element, element, marks);
    });
    Out += named ? "]}" : "]";
}

void SharedWriter::Map(const Type& type, const void* value) {
    // Keys that are references are objects in this form and can't be member names, so such a map
    // becomes an array of [key,value] pairs, without "$type" even when class names are on.
    bool pairs = type.key->kind == Kind::Reference;
    Walk walk{*this, type, 0, true};
    if (pairs)
        Out += '[';
    else if (_classNames) {
        BeginNamed(type);
        // "$type" already stands in the object, so the first entry needs a comma too.
        walk.first = false;
    } else
        Out += '{';
    type.each(value, &walk, [](void* context, const void* key, void* element) {
        auto& [writer, type, marks, first] = *static_cast<Walk*>(context);
        bool pair = type.key->kind == Kind::Reference;
        writer.Separate(first);
        if (pair) {
            writer.Out += '[';
            writer.Value(*type.key, key);
            writer.Out += ',';
        } else {
            AddText(writer.Out, KeyText(*type.key, key));
            writer.Out += ':';
        }
        writer.Value(*type.element, element);
        if (pair)
            writer.Out += ']';
    });
    Out += pairs ? ']' : '}';
}

// The content form.

constexpr size_t LINE = 120;

// Puts the parts on one line if they fit into LINE, else each on its own, four deeper than
// `indent`. Two is counted for the brackets and two for each part's separator: at indent 0, parts
// of 50 and 60 make 2 + 52 + 62 = 116 and fit, while 50 and 65 make 121 and don't.
std::string Laid(char open, const std::vector<std::string>& parts, char close, size_t indent) {
    if (parts.empty())
        return {open, close};
    size_t length = indent + 2;
    bool fits = true;
    for (const std::string& part : parts) {
        length += part.size() + 2;
        // AddText escapes newlines in text, so one found here comes from a part that was itself
        // broken up; whatever encloses it is then broken up too.
        fits &= part.find('\n') == std::string::npos;
    }
    fits &= length <= LINE;
    std::string between = fits ? " " : '\n' + std::string(indent + 4, ' '), out{open};
    for (size_t i = 0; i < parts.size(); i++) {
        if (i)
            out += ',';
        if (i || !fits)
            out += between;
        out += parts[i];
    }
    if (!fits)
        out += '\n' + std::string(indent, ' ');
    return out + close;
}

std::string Quoted(std::string_view text) {
    std::string out;
    AddText(out, text);
    return out;
}

// Needs at least one value, as the first one opens the bracket. Unlike Real it adds no ".0": 1 and
// 2.5 give [1, 2.5].
std::string Numbers(std::initializer_list<float> values) {
    std::string out;
    for (float value : values) {
        out += out.empty() ? "[" : ", ";
        AddNumber(out, value);
    }
    return out + "]";
}

/// A new object of the class, to compare with.
const void* Standard(const Class& record) {
    // One object for each class, made when first asked for and kept until the program ends, so the
    // pointers returned stay valid.
    static std::unordered_map<const Class*, std::shared_ptr<void>> standards;
    auto& standard = standards[&record];
    if (!standard)
        standard.reset(record.create(), record.destroy);
    return standard.get();
}

std::string ContentValue(const Type& type, const void* value, const void* standard, size_t indent);

// Adds the members from index `from` on whose text differs from the standard's. Comparing texts
// works for every kind without an equality of its own. Both are made with the same indent, since a
// different one could break the lines elsewhere and make equal values look changed.
void AddMembers(std::vector<std::string>& members, const Class& record, const void* object, const void* standard, size_t indent,
                size_t from) {
    auto& fields = AllFields(record).Fields;
    for (size_t i = from; i < fields.size(); i++) {
        const Type& type = *fields[i].type;
        const void* value = static_cast<const char*>(object) + fields[i].offset;
        const void* usual = static_cast<const char*>(standard) + fields[i].offset;
        // ContentValue throws for these kinds, so they have to be passed over first.
        if (type.kind == Kind::Link || type.kind == Kind::Pattern)
            continue;
        std::string text = ContentValue(type, value, usual, indent + 4);
        if (text != ContentValue(type, usual, usual, indent + 4))
            members.push_back(Quoted(fields[i].Name()) + ": " + text);
    }
}

std::string CurveText(const Curve& curve, size_t indent) {
    std::string number;
    // A curve equal to a constant one is written as its bare value, such as 2 instead of a list of
    // keys.
    if (curve.Keys.size() == 1 && curve == Curve::Constant(curve.Keys[0].Value)) {
        AddNumber(number, curve.Keys[0].Value);
        return number;
    }
    // Tangents are written only where they differ from those Straighten gives: a straight key at
    // 0.5 with value 2 is [0.5, 2], any other has In and Out as well.
    Curve straight = curve;
    straight.Straighten();
    std::vector<std::string> keys;
    for (size_t i = 0; i < curve.Keys.size(); i++) {
        auto& key = curve.Keys[i];
        keys.push_back(key == straight.Keys[i] ? Numbers({key.Time, key.Value})
                                               : Numbers({key.Time, key.Value, key.In, key.Out}));
    }
    return Laid('[', keys, ']', indent);
}

// `standard` matters only to records, which leave out what equals it; null means a new object of
// the class. Elements of containers get null, so each is compared with a fresh object. `indent` is
// that of the line the value begins on.
std::string ContentValue(const Type& type, const void* value, const void* standard, size_t indent) {
    std::string text;
    std::vector<std::string> parts;
    switch (type.kind) {
    case Kind::Bool: return As<bool>(value) ? "true" : "false";
    case Kind::Int: AddNumber(text, As<int>(value)); return text;
    case Kind::Long: AddNumber(text, As<int64_t>(value)); return text;
    case Kind::Float: AddNumber(text, As<float>(value)); return text;
    case Kind::Double: AddNumber(text, As<double>(value)); return text;
    case Kind::Enum: return Quoted(KeyText(type, value));
    case Kind::String:
    case Kind::Reference: return Quoted(As<std::string>(value));
    case Kind::Asset: return Quoted(As<AssetReference>(value).Path);
    case Kind::Color: return Quoted(As<Color>(value).ToText());
    case Kind::Curve: return CurveText(As<Curve>(value), indent);
    case Kind::Vector: {
        auto* parts = static_cast<const float*>(value);
        return type.parts == 2   ? Numbers({parts[0], parts[1]})
               : type.parts == 3 ? Numbers({parts[0], parts[1], parts[2]})
                                 : Numbers({parts[0], parts[1], parts[2], parts[3]});
    }
    case Kind::Gradient:
        for (auto& key : As<Gradient>(value).Keys) {
            std::string time;
            AddNumber(time, key.Time);
            parts.push_back("[" + time + ", " + Quoted(key.Value.ToText()) + "]");
        }
        return Laid('[', parts, ']', indent);
    case Kind::Record:
        AddMembers(parts, *type.record, value, standard ? standard : Standard(*type.record), indent, 0);
        // When the list is the only member that changed, it stands for the whole record without
        // braces or name. The quoted name includes its closing quote, so a member whose name
        // merely begins the same doesn't match. The list is written anew because its first text
        // was laid out four deeper.
        if (const Field* list = AllFields(*type.record).OnlyList();
            list && parts.size() == 1 && parts[0].starts_with(Quoted(list->Name()))) {
            const void* held = static_cast<const char*>(value) + list->offset;
            return ContentValue(*list->type, held, nullptr, indent);
        }
        return Laid('{', parts, '}', indent);
    case Kind::Link:
    case Kind::Pattern: throw std::logic_error("Records hold no objects of the scene");
    case Kind::Pointer:
    case Kind::Optional:
        if (!type.size(value))
            return "null";
        break;
    default: break;
    }
    struct Walk {
        const Type& type;
        std::vector<std::string>& parts;
        // A pointer or optional adds no brackets, so what it holds keeps the indent; elements of
        // containers go four deeper.
        size_t indent;
    } walk{type, parts, type.kind == Kind::Pointer || type.kind == Kind::Optional ? indent : indent + 4};
    type.each(value, &walk, [](void* context, const void* key, void* element) {
        auto& [type, parts, indent] = *static_cast<Walk*>(context);
        std::string text = ContentValue(*type.element, element, nullptr, indent);
        parts.push_back(type.kind == Kind::Map ? Quoted(KeyText(*type.key, key)) + ": " + text : text);
    });
    if (type.kind == Kind::Pointer || type.kind == Kind::Optional)
        return parts[0];
    return type.kind == Kind::Map ? Laid('{', parts, '}', indent) : Laid('[', parts, ']', indent);
}

}  // namespace

std::string WriteJson(const Type& type, const void* value, ClassNames names) {
    SharedWriter writer(names == ClassNames::Written);
    writer.Value(type, value);
    // A member is not moved by a plain return, so without the move the whole text would be copied.
    return std::move(writer.Out);
}

std::string WriteRecord(const VirtualRecord& record) {
    const Class& made = record.ClassOf();
    // The first field must be the id: it is written as the value of the class name, as in {"Unit":
    // "wolf"}, whether or not it equals the standard, and AddMembers therefore starts at 1. A
    // class without fields makes `at` throw.
    const Field& id = AllFields(made).Fields.at(0);
    std::vector<std::string> members{Quoted(made.name) + ": " +
                                     Quoted(As<std::string>(reinterpret_cast<const char*>(&record) + id.offset))};
    AddMembers(members, made, &record, Standard(made), 0, 1);
    return Laid('{', members, '}', 0) + '\n';
}
