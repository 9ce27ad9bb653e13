#pragma once
#include <string>
#include <string_view>
#include <vector>

/// Something that takes bytes from outside. Whatever they are, `Run` neither crashes nor throws; it answers whether they made
/// sense.
struct FuzzTarget {
    const char* Name;
    bool (*Run)(std::string_view bytes);
    std::vector<std::string> (*Seeds)();
};

// One line for each; the function stands in a file of its own beside this one.
bool ReadsSharedJson(std::string_view bytes);
std::vector<std::string> SharedJsonSeeds();
bool ReadsContent(std::string_view bytes);
std::vector<std::string> ContentSeeds();
bool BuildsTemplate(std::string_view bytes);
std::vector<std::string> TemplateSeeds();
bool BreaksRichText(std::string_view bytes);
std::vector<std::string> RichTextSeeds();

inline const FuzzTarget FUZZ_TARGETS[] = {
    {"SharedJson", ReadsSharedJson, SharedJsonSeeds},
    {"Content", ReadsContent, ContentSeeds},
    {"Template", BuildsTemplate, TemplateSeeds},
    {"RichText", BreaksRichText, RichTextSeeds},
};

/// How long each target runs, unless FUZZ_SECONDS says otherwise. FUZZ_SEED picks other inputs.
constexpr double FUZZ_SECONDS = 0.2;
