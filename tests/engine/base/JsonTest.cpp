/*
 * Writes and reads records in two forms of JSON. ToJson and FromJson handle what goes to and from
 * a server, with .NET type names in "$type", and FromJson passes over fields it doesn't know.
 * ReadRecords and WriteRecord handle content files, where the first key names the class and its
 * value is the id, and where unknown names are errors. The macros below the structs decide which
 * fields and names are written. Errors from both readers are JsonErrors that say where in the data
 * the trouble is.
 */
#include "engine/base/Json.h"
#include "tests/Test.h"
#include <cfloat>

// The quoted part becomes the namespace in type names, as in "Zoo.Food.Diet". As a value Meat is
// written as its number 3, as a key of a dictionary by its name.
ENUM_IN("Zoo.Food", Diet, Grass, Meat = 3)

struct Keeper {
    RECORD(Keeper)
    std::string Name;
};
struct Cage {
    RECORD(Cage)
    int _size = 3;
};
// Gives this map a class name of its own, so "$type" says StringCageDictionary instead of spelling
// out a generic dictionary.
DICTIONARY(StringCageDictionary, std::string, Cage)
struct Animal : VirtualRecord {
    RECORD(Animal)
    std::string _id;
    int _age = 1;
};
struct Bird : Animal {
    RECORD(Bird, Animal)
    bool _flies = true;
};
// One field for each kind of type whose .NET name has to be put together, including containers
// inside containers.
struct Shapes {
    RECORD(Shapes)
    std::vector<Cage> Records;
    std::vector<Shared<Keeper>> Pointers;
    std::vector<std::optional<int>> Optionals;
    std::vector<Diet> Enums;
    Array<std::string> Texts;
    std::set<std::string> Set;
    StringCageDictionary Own;
    OrderedMap<Diet, std::vector<float>> Plain;
};
struct Zoo {
    RECORD(Zoo)
    std::string _id;
    // Marked as never null, so an empty motto is written as "", while _quiet without the mark
    // becomes null.
    std::string _motto;
    std::string _quiet;
    Diet _diet = Diet::Meat;
    Vec2 _place{1, 2.5f};
    // Has no mark and is left out of the JSON. A Color is written only with IN_JSON, as for _flag.
    Color _sky;
    Color _flag;
    float _price = 0.1f;
    double _founded = 1500000000.5;
    // Keeps classes: the list is written plainly, without "$values", and an element names its
    // class only where it isn't Animal itself. Reading needs that name to make a Bird again.
    std::vector<Shared<Animal>> _animals;
    std::shared_ptr<Zoo> _partner;
    // Written a second time under the name Guests. When reading, only _visitors counts.
    int _visitors = 7;
};

// Stands before JSON_NAMESPACE on purpose: Keeper stays without a namespace in type names, while
// the records listed after it get "Zoo.".
FIELDS(Keeper, Name)
JSON_NAMESPACE("Zoo")
FIELDS(Cage, _size)
FIELDS(Animal, _id, _age)
FIELDS(Bird, _flies)
FIELDS(Shapes, Records, Pointers, Optionals, Enums, Texts, Set, Own, Plain)
FIELDS(Zoo, _id, _motto, _quiet, _diet, _place, _sky, _flag, _price, _founded, _animals, _partner, _visitors)
NEVER_NULL_IN_JSON(Zoo, _motto)
IN_JSON(Zoo, _flag)
KEEPS_CLASSES_IN_JSON(Zoo, _animals)
REPEATED_IN_JSON(Zoo, Guests, _visitors)

TEST(Json, NamesEveryShapeOfType) {
    Shapes shapes;
    // A few containers get an entry to show how elements are written. The others stay empty and
    // must name their types all the same.
    shapes.Records.emplace_back();
    shapes.Plain[Diet::Meat] = {0.5f};
    shapes.Own["red"];
    std::string text = ToJson(shapes);
    for (
        const char* expected : {
            R"({"$type":"Zoo.Shapes, Common","Records":)",
            R"("Records":{"$type":"System.Collections.Generic.List`1[[Zoo.Cage, Common]], mscorlib","$values":[{"$type":"Zoo.Cage, Common","_size":3}]})",
            R"("Pointers":{"$type":"System.Collections.Generic.List`1[[Keeper, Common]], mscorlib","$values":[]})",
            R"("Optionals":{"$type":"System.Collections.Generic.List`1[[System.Nullable`1[[System.Int32, mscorlib]], mscorlib]], mscorlib",)",
            R"("Enums":{"$type":"System.Collections.Generic.List`1[[Zoo.Food.Diet, Common]], mscorlib","$values":[]})",
            R"("Texts":{"$type":"System.String[], mscorlib","$values":[]})",
            R"("Set":{"$type":"System.Collections.Generic.HashSet`1[[System.String, mscorlib]], System.Core","$values":[]})",
            R"("Own":{"$type":"StringCageDictionary, Common","red":{"$type":"Zoo.Cage, Common","_size":3}})",
            R"("Plain":{"$type":"System.Collections.Generic.Dictionary`2[[Zoo.Food.Diet, Common],[System.Collections.Generic.List`1[[System.Single, mscorlib]], mscorlib]], mscorlib","Meat":{"$type":)",
        })
        EXPECT_NE(text.find(expected), std::string::npos) << expected << "\nisn't in\n" << text;
}

TEST(Json, MarksDecideWhatIsThere) {
    Zoo zoo;
    auto bird = std::make_shared<Bird>();
    zoo._animals = {std::make_shared<Animal>(), bird};
    EXPECT_EQ(ToJson(zoo),
              R"({"$type":"Zoo.Zoo, Common","_id":null,"_motto":"","_quiet":null,"_diet":3,"_place":{"x":1.0,"y":2.5},)"
              R"("_flag":{"r":1.0,"g":1.0,"b":1.0,"a":1.0},"_price":0.1,"_founded":1500000000.5,)"
              R"("_animals":[{"_id":null,"_age":1},{"$type":"Zoo.Bird, Common","_id":null,"_age":1,"_flies":true}],)"
              R"("_partner":null,"_visitors":7,"Guests":7})");
    // ClassNames::Left leaves "$type" out.
    EXPECT_EQ(ToJson(*bird, ClassNames::Left), R"({"_id":null,"_age":1,"_flies":true})");
}

TEST(Json, LeavesLoopsOut) {
    auto zoo = std::make_shared<Zoo>(), other = std::make_shared<Zoo>();
    zoo->_partner = other;
    other->_partner = zoo;
    std::string text = ToJson(zoo, ClassNames::Left);
    // The two positions would differ if the name were written again on the way back from the other
    // zoo.
    EXPECT_EQ(text.find("_partner"), text.rfind("_partner"));
    // The two zoos own each other through shared pointers and would never be freed without this.
    other->_partner = nullptr;
}

TEST(Json, ReadsWhatAServerMaySend) {
    Zoo zoo = FromJson<Zoo>(
        R"({"$type": "Anything", "_unknown": [{}], "_motto": null, "_diet": "Grass", "_place": {"y": 4}, "_price": 2,
        "_animals": {"$type": "L", "$values": [{"$type": "Zoo.Bird, Common", "_flies": false}, {"$type": "Zoo.Keeper, Common"}, null]},
        "_partner": {"_visitors": 9, "Guests": 1}, "_visitors": 3.0})");
    EXPECT_EQ(zoo._diet, Diet::Grass);
    // An object that is given is read as a whole: the missing x becomes 0 and not the 1 that Zoo's
    // constructor puts there.
    EXPECT_EQ(zoo._place, Vec2(0, 4));
    EXPECT_EQ(zoo._price, 2);
    EXPECT_EQ(zoo._founded, 1500000000.5) << "what is missing keeps the constructor's value";
    EXPECT_EQ(zoo._partner->_visitors, 9);
    // A number with a decimal point is taken as a whole one as long as nothing is lost, so 3.0 is
    // fine for an int.
    EXPECT_EQ(zoo._visitors, 3);
    ASSERT_EQ(zoo._animals.size(), 2u) << "a gap is closed";
    // Has to stop the test if it fails, because the cast below is valid only for a real Bird.
    ASSERT_EQ(&zoo._animals[0]->ClassOf(), &Bird::_classTable);
    EXPECT_FALSE(static_cast<const Bird&>(*zoo._animals[0])._flies);
    EXPECT_EQ(&zoo._animals[1]->ClassOf(), &Animal::_classTable) << "a class that doesn't belong there isn't made";
}

TEST(Json, EveryFloatReadsAsItWasWritten) {
    for (float value : {FLT_MAX, -FLT_MAX, FLT_MIN, 0.1f, 16777217.f})
        EXPECT_EQ(FromJson<float>(ToJson(value)), value) << ToJson(value);
    // Nine digits round FLT_MAX slightly upward, so the text lies just above the largest float. It
    // has to be rounded back instead of being refused as too large.
    EXPECT_EQ(FromJson<float>("3.40282347E+38"), FLT_MAX) << "as servers write it";
}

TEST(Json, ABrokenTextLeavesTheRestReadable) {
    Zoo zoo;
    // Valid letters stay and broken UTF-8 turns into question marks. An overlong form, a surrogate
    // and a value beyond U+10FFFF become one mark each. The byte F8 can't begin a letter, so it
    // and its three followers give four marks, and the letter cut short at the end gives the
    // fifth.
    zoo._motto = "\u00d6l \U0001F989 \xff \xc3( \xc0\x80 \xed\xa0\x80 \xf4\x90\x80\x80 \xf8\x80\x80\x80\xe2\x82";
    EXPECT_EQ(FromJson<Zoo>(ToJson(zoo))._motto, "\u00d6l \U0001F989 ? ?( ? ? ? ?????");
}

TEST(Json, RefusesWhatCannotBeRight) {
    std::string deep;
    // 200 objects inside each other are properly closed, so only the depth can be the reason to
    // refuse them.
    for (int i = 0; i < 200; i++)
        deep += R"({"_partner":)";
    deep += "null" + std::string(200, '}');
    std::string many = R"({"_animals":[{})";
    // Each element takes three bytes of text but becomes a whole Animal in memory, so the number
    // of parts is limited as well.
    for (int i = 0; i < 300'000; i++)
        many += ",{}";
    // 3000000000 is above 2147483647, the largest int, and 1e300 is beyond a float. The path to
    // the value is part of the message. An empty expectation matches any message, so there it only
    // matters that the text is refused.
    for (auto& [text, error] : std::vector<std::pair<std::string, const char*>>{
             {R"({"_visitors": "7"})", "_visitors: expected a whole number, found a text"},
             {R"({"_visitors": 3000000000})", "_visitors: expected a smaller number"},
             {R"({"_partner": {"_animals": [{}, {"_age": null}]}})",
              "_partner._animals[1]._age: expected a whole number, found null"},
             {R"({"_price": 1e300})", "_price: expected a smaller number"},
             {R"([])", "expected an object, found a list"},
             {R"({"_visitors": 7)", ""},
             {deep, "nested too deeply"},
             {many + "]}", "too many parts"}}) {
        try {
            FromJson<Zoo>(text);
            ADD_FAILURE() << "read " << text.substr(0, 100);
        } catch (const JsonError& found) {
            EXPECT_NE(std::string(found.what()).find(error), std::string::npos) << found.what();
        }
    }
}

struct Exhibit : VirtualRecord {
    RECORD(Exhibit)
    std::string _id;
};
// Collects the kinds of value that content files write in a short form, such as colours as text
// and vectors as lists.
struct Look : Exhibit {
    RECORD(Look, Exhibit)
    Diet _diet = Diet::Grass;
    AssetReference _icon;
    Color _color;
    Curve _rise = Curve::Linear(0, 0, 1, 1);
    Curve _steady;
    Gradient _fade;
    Vec3 _place{0};
    Cage _cage;
    std::vector<Shapes> _shapes;
    std::unique_ptr<Cage> _second;
    OrderedMap<Diet, int> _portions;
};
FIELDS(Exhibit, _id)
FIELDS(Look, _diet, _icon, _color, _rise, _steady, _fade, _place, _cage, _shapes, _second, _portions)

TEST(Json, ContentReadsLikeItIsWritten) {
    // Compared letter for letter with what WriteRecord gives, so the order of fields, the line
    // breaks and the one at the end all matter. Values equal to the default are left out: a Cage
    // of size 3 is just {}. For _second the empty braces still matter, as they tell a default Cage
    // from none at all.
    const char* text = R"({
    "Look": "lion",
    "_diet": "Meat",
    "_icon": "animals/lion",
    "_color": "#7A2B2E",
    "_rise": [[0, 0, 0, 0], [0.5, 1], [1, 3, "Infinity", 0]],
    "_steady": 2.5,
    "_fade": [[0, "#FFFFFF"], [1, "#00000000"]],
    "_place": [1, 0.5, -2],
    "_cage": {"_size": 8},
    "_shapes": [{"Records": [{}, {"_size": 5}], "Plain": {"Meat": [0.5]}}],
    "_second": {},
    "_portions": {"Grass": 1, "Meat": 4}
}
)";
    // The class comes from the first key, "Look", and has to descend from the one passed in.
    auto records = ReadRecords("looks.json", text, Exhibit::_classTable);
    ASSERT_EQ(records.size(), 1u);
    auto& lion = static_cast<Look&>(*records[0]);
    EXPECT_EQ(lion._id, "lion");
    // A key given without slopes takes those of the straight lines beside it: (1 - 0) / 0.5 = 2
    // before it and (3 - 1) / 0.5 = 4 after it.
    EXPECT_EQ(lion._rise.Keys.at(1), (Curve::Key{0.5f, 1, 2, 4}));
    // The "Infinity" in the last key is its slope on the way in and turns the stretch before it
    // into a step, so 0.9 still gives 1.
    EXPECT_EQ(lion._rise.Evaluate(0.9f), 1) << "held until the next key";
    EXPECT_EQ(lion._cage._size, 8);
    EXPECT_EQ(WriteRecord(lion), text);
}

TEST(Json, ContentErrorsNameTheirPlace) {
    // A message goes from the file to the record to the field. Records in a list are counted from
    // 1 and named by number when their kind isn't known, while places inside a field count from 0.
    // A similar name is offered where there is one. Cage is refused as a kind since it is no
    // Exhibit.
    for (auto& [text, error] : std::vector<std::pair<const char*, const char*>>{
             {R"({"Look": "lion", "_diet": "meat"})", R"(looks.json: Look lion: _diet: there is no "meat". Is it "Meat"?)"},
             {R"({"Look": "lion", "_colour": "#FFF"})", R"(looks.json: Look lion: Look has no field "_colour". Is it "_color"?)"},
             {R"([{"Look": "owl"}, {"Look": "lion", "_shapes": [{}, {"Records": [{"_size": "big"}]}]}])",
              R"(looks.json: Look lion: _shapes[1].Records[0]._size: expected a whole number, found "big")"},
             {R"({"Look": "lion", "_color": "red"})",
              R"(looks.json: Look lion: _color: expected a colour like "#7A2B2E", found "red")"},
             {R"({"Look": "lion", "_place": [1, 2]})", "looks.json: Look lion: _place: expected 3 numbers"},
             {R"({"Look": "lion", "_portions": {"Gras": 1}})",
              R"(looks.json: Look lion: _portions.Gras: no such key. Is it "Grass"?)"},
             {R"({"Look": "lion", "_diet": "Meat", "_diet": "Grass"})", "looks.json: Look lion: _diet: given twice"},
             {R"([{"Look": "owl"}, {"Loook": "lion"}])", R"(looks.json: record 2: there is no kind of record "Loook")"},
             {R"({"Cage": "lion"})", R"(looks.json: there is no kind of record "Cage")"},
             {R"({"Look": 5})", "looks.json: the id of this Look must be a text"},
             {"{\"Look\": \"lion\",\n \"_cage\": {\"_size\": 1}\n \"_diet\": \"Meat\"}",
              "looks.json: line 3: expected a comma or }"},
             {"{\"Look\": \"lion\",\n \"_diet\": \"Meat}", "looks.json: line 2: expected a quote at the end of the text"}}) {
        try {
            ReadRecords("looks.json", text, Exhibit::_classTable);
            ADD_FAILURE() << "read " << text;
        } catch (const JsonError& found) {
            // Only the beginning has to match, so a message may go on with further details.
            EXPECT_EQ(std::string(found.what()).substr(0, strlen(error)), error) << found.what();
        }
    }
}
