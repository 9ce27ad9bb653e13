#pragma once
#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

/// Finds the icons that templates and records name.
class IconFinder {
public:
    struct Use {
        std::string Name, Place;  // file and line
    };

    /// `shownPath` is what messages call the file.
    void Add(const std::string& path, const std::string& shownPath, std::string text);
    /// The first use of each.
    std::vector<Use> Find();

private:
    struct Text;
    void FindInTemplate(const Text& text, bool collect);
    void Found(const Text& text, size_t at, std::string_view name);

    std::vector<std::shared_ptr<Text>> _texts;
    std::map<std::string, std::set<std::string>, std::less<>> _iconPlaces;  // of a template: attributes that end as an icon
    std::map<std::string, std::string> _found;
    bool _learned = false;
};

/// The drawings of the icon package.
class IconSet {
public:
    explicit IconSet(const std::filesystem::path& packages);
    bool Contains(const std::string& name) const { return _bodies.count(name) > 0; }
    /// A picture of 256 by 256 with 8 bits of grey: white where the icon is.
    std::string Render(const std::string& name, const std::filesystem::path& scratch) const;

private:
    std::map<std::string, std::string> _bodies;
    int _width = 0, _height = 0;
};
