/*
 * Declares small records with the macros for fields and checks what is built on them: deep copies,
 * names of enums and lookup of classes. ShortText and OrderedMap are tried with many sizes,
 * comparing them with plain strings and a vector. The last test asks for the field lists from two
 * threads at once.
 */
#include "engine/base/Clone.h"
#include "tests/Test.h"
#include <future>

// Wild has no number of its own and follows Angry as 6, which the check with NameOf relies on.
ENUM(Mood, Calm, Angry = 5, Wild)
struct Part {
    RECORD(Part)
    int _size = 3;
};
struct Beast {
    RECORD(Beast)
    std::string _name;
    Mood _mood = Mood::Angry;
    std::vector<Part> _parts;
    OrderedMap<std::string, int> _counts;
    std::shared_ptr<Part> _own;
    // Points to something const, so a copy may share it. The pointer above allows changes and
    // needs a Part of its own in the copy.
    std::shared_ptr<const Part> _shared;
    std::optional<float> _weight;
    std::set<int> _ids;
};
struct Dragon : Beast {
    RECORD(Dragon, Beast)
    Vec3 _home{1, 2, 3};
};
// Dragon lists only its own field. Those of Beast come in through the base class given to RECORD,
// so a copied dragon has them too.
FIELDS(Part, _size)
FIELDS(Beast, _name, _mood, _parts, _counts, _own, _shared, _weight, _ids)
FIELDS(Dragon, _home)

TEST(Fields, CopyIsDeepButForWhatNeverChanges) {
    Dragon dragon;
    dragon._name = "Smolder";
    dragon._parts.emplace_back()._size = 9;
    dragon._counts = {{"teeth", 40}, {"claws", 12}};
    dragon._own = std::make_shared<Part>();
    dragon._shared = std::make_shared<Part>();
    dragon._weight = 2.5f;
    dragon._ids = {3, 1};
    Dragon copy = Cloned(dragon);
    // Changed after copying: a copy that shared this Part would show 77 instead of 3, and one that
    // shared the map would show 0 claws.
    dragon._own->_size = 77;
    dragon._counts["claws"] = 0;
    EXPECT_EQ(copy._name, "Smolder");
    EXPECT_EQ(copy._parts.at(0)._size, 9);
    EXPECT_EQ(copy._counts.Get("claws"), 12);
    // The map keeps the order of insertion. Sorted by name, claws would come first.
    EXPECT_EQ(copy._counts.begin()->first, "teeth");
    EXPECT_EQ(copy._own->_size, 3);
    // Compares the pointers, not the contents: it has to be the very same Part.
    EXPECT_EQ(copy._shared, dragon._shared);
    EXPECT_EQ(copy._weight, 2.5f);
    EXPECT_EQ(copy._ids, dragon._ids);
    EXPECT_EQ(copy._home, Vec3(1, 2, 3));
    EXPECT_EQ(*NamesOf(Mood()).NameOf(6), "Wild");
    EXPECT_EQ(Class::Find("Dragon"), &Dragon::_classTable);
}

TEST(ShortText, EveryLetterCounts) {
    for (size_t length = 0; length <= 40; length++) {
        std::string text(length, 'a');
        // The second text is a copy at another address, so the letters themselves have to be
        // compared.
        EXPECT_TRUE(ShortText::Same(text, std::string(text)));
        EXPECT_FALSE(ShortText::Same(text, text + 'a'));
        for (size_t at = 0; at < length; at++) {
            std::string other = text;
            other[at] = 'b';
            EXPECT_FALSE(ShortText::Same(text, other)) << other;
            // Two texts may share a hash in general, but changing a single letter at any place up
            // to length 40 is expected to change it.
            EXPECT_NE(ShortText::Hash(text), ShortText::Hash(other)) << other;
        }
    }
}

TEST(OrderedMap, FindsItsKeysWhileItGrowsAndShrinks) {
    OrderedMap<std::string, int> map;
    // Walks through the map in order and looks up each key it meets, so a lookup that lost track
    // of an entry shows up right after the change that caused it.
    auto check = [&](const std::vector<int>& expected) {
        std::vector<int> found;
        for (auto& [key, value] : map) {
            found.push_back(value);
            EXPECT_EQ(map.Get(key), value);
        }
        EXPECT_EQ(found, expected);
    };
    std::vector<int> expected;
    for (int i = 0; i < 12; i++) {
        map[std::to_string(i)] = i;
        expected.push_back(i);
        check(expected);
    }
    // Takes entries from the middle, the beginning and the end. The others must keep their order
    // and still be found.
    for (int i : {5, 0, 11, 3, 8, 1}) {
        EXPECT_TRUE(map.Remove(std::to_string(i)));
        EXPECT_FALSE(map.Contains(std::to_string(i)));
        std::erase(expected, i);
        check(expected);
    }
    for (int i = 20; i < 60; i++) {
        // True for 20, 35 and 50. Room is reserved in the midst of growing, and what is already
        // there must stay findable.
        if (i % 15 == 5)
            map.reserve(map.size() + 9);
        map[std::to_string(i)] = i;
        expected.push_back(i);
        check(expected);
    }
}

TEST(Fields, ThreadsThatAskAtOnceGetTheSameLists) {
    auto all = [] {
        std::vector<const FieldList*> lists;
        // Notes the addresses of the lists, not their contents. Both threads must get the same
        // list for a class, even if they ask for it at the same moment.
        for (const Class* known : Class::All())
            lists.push_back(&AllFields(*known));
        return lists;
    };
    // launch::async makes these real threads; without it the calls might run one after the other
    // inside get.
    auto one = std::async(std::launch::async, all), other = std::async(std::launch::async, all);
    EXPECT_EQ(one.get(), other.get());
}
