/*
 * Brings a folder of built files up to date with the content by comparing stamps, numbers mixed
 * from file sizes, times and paths. A build reads the state that the last one left, stamps the
 * sources, and stops there if the whole is the same. Otherwise it lists a job for each file that
 * should exist, runs those that are due, deletes what no job makes any more, and writes the state
 * for next time. Sources have to be found before jobs are listed, since both the jobs and their
 * stamps come from them.
 */
#include "ContentBuilder.h"
#include "engine/base/Files.h"
#include "engine/content/ContentError.h"
#include "Icons.h"
#include "InParallel.h"
#include "Processors.h"
#include "Stamp.h"
#include <algorithm>
#include <fstream>
#include <mutex>
#include <utility>

namespace fs = std::filesystem;

static const char STATE[] = ".built", SCRATCH[] = ".making";

ContentBuilder::ContentBuilder(fs::path content, fs::path packages, fs::path built, BuildCache cache)
    : _content(std::move(content))
    , _packages(std::move(packages))
    , _built(std::move(built))
    , _cache(std::move(cache)) {}

int ContentBuilder::Build() {
    ReadState();
    FindSources();
    // The program itself counts too, so a rebuilt tool doesn't stop early. Which jobs then run is
    // still up to their own stamps.
    uint64_t stamp = Mix(StampBelow(""), StampOf("/proc/self/exe"));
    if (fs::exists(_packages))
        stamp = Mix(stamp, StampOf(_packages));
    if (stamp == _lastStamp)
        return 0;

    AddJobs();
    std::vector<const Job*> due;
    for (const Job& job : _jobs)
        if (auto done = _done.find(job.Path); done == _done.end() || done->second != job.Stamp || !fs::exists(_built / job.Path))
            due.push_back(&job);
    const int written = Run(due);

    // What is left in old after the loop was built once but has no job now. A failed Run throws
    // before this, so a faulty source doesn't cost any file built earlier.
    std::map<std::string, uint64_t> old = std::exchange(_done, {});
    for (const Job& job : _jobs) {
        _done[job.Path] = job.Stamp;
        old.erase(job.Path);
    }
    for (auto& [path, made] : old)
        fs::remove(_built / path);
    WriteState(stamp);
    return written + int(old.size());
}

void ContentBuilder::FindSources() {
    for (auto walk = fs::recursive_directory_iterator(_content); walk != fs::end(walk); ++walk) {
        std::string name = walk->path().filename();
        // An editor's, and notes: what they sound like lies beside them.
        if (name.starts_with(".") || name.ends_with("~") || name.ends_with(".score")) {
            // Keeps the walk out of a folder with such a name; for a file it changes nothing.
            walk.disable_recursion_pending();
            continue;
        }
        if (walk->is_regular_file())
            _sources.push_back({walk->path().lexically_relative(_content), StampOf(walk->path())});
    }
    // A folder is walked in no particular order, but Mix depends on order. Unsorted, the same
    // content could give another stamp.
    std::sort(_sources.begin(), _sources.end(), [](const Source& a, const Source& b) { return a.Path < b.Path; });
}

// Compares only the beginning of the path, so "" takes in every source. The path is mixed in as
// well, so a renamed, added or removed file changes the stamp.
uint64_t ContentBuilder::StampBelow(const std::string& folder) const {
    uint64_t stamp = 0;
    for (const Source& source : _sources)
        if (source.Path.starts_with(folder))
            stamp = Mix(Mix(stamp, source.Path), source.Stamp);
    return stamp;
}

void ContentBuilder::AddJobs() {
    for (const Source& source : _sources) {
        // Not copied, but still part of the stamp of the whole.
        if (source.Path == "bundles.xml")
            continue;
        _jobs.push_back({source.Path, source.Stamp, [file = _content / source.Path] { return ReadFile(file); }});
        for (const Processor& processor : Processors())
            if (source.Path.starts_with(processor.Folder) && source.Path.ends_with(processor.Ending)) {
                // With the ending ".a" and Makes ".b", "x/one.a" becomes "x/one.b".
                std::string made = source.Path.substr(0, source.Path.size() - processor.Ending.size()) + processor.Makes;
                // A new version or a change below a needed folder makes the job due, though the
                // source is the same.
                uint64_t stamp = Mix(source.Stamp, uint64_t(processor.Version));
                for (const std::string& needed : processor.Needs)
                    stamp = Mix(stamp, StampBelow(needed));
                // The job holds a reference to the processor, so the list has to outlive Run.
                _jobs.push_back(
                    {made, stamp, [&processor, this, path = source.Path] { return processor.Make(_content, path, _cache); }});
            }
    }
    AddIcons();
    AddFonts();
}

void ContentBuilder::AddIcons() {
    IconFinder finder;
    for (const Source& source : _sources)
        if (source.Path.ends_with(".xml") || source.Path.ends_with(".json"))
            finder.Add(source.Path, _content.filename() / source.Path, ReadFile(_content / source.Path));

    std::vector<IconFinder::Use> uses = finder.Find();
    if (uses.empty())
        return;
    const int VERSION = 1;
    // One stamp for all icons: when the set changes, each of them is drawn again.
    uint64_t stamp = Mix(StampOf(_packages / "@iconify-json/game-icons/icons.json"), VERSION);
    std::shared_ptr<const IconSet> icons;  // read only for the new ones: it is large
    std::string unknown;
    for (const IconFinder::Use& use : uses) {
        std::string path = "icons/" + use.Name + ".png";
        auto done = _done.find(path);
        // A name never drawn before isn't in _done, so it makes the set load and gets checked
        // below. Names with a fitting stamp were checked against this same set.
        if (!icons && (done == _done.end() || done->second != stamp))
            icons = std::make_shared<IconSet>(_packages);
        if (icons && !icons->Contains(use.Name))
            unknown += (unknown.empty() ? "" : "\n") + use.Place + ": there is no icon \"" + use.Name + "\"";
        // Copies the pointer as it is now. An icon listed before the set was loaded runs only if
        // its file is gone, and then loads a set for itself.
        _jobs.push_back({path, stamp, [this, icons, name = use.Name] {
                             return (icons ? *icons : IconSet(_packages)).Render(name, _built / SCRATCH);
                         }});
    }
    if (!unknown.empty())
        throw ContentError(unknown);
}

/// The same letters in all scripts that the font comes in: players choose their names.
static std::vector<fs::path> ScriptsOf(const fs::path& file) {
    // For "x-latin-400.woff2" this takes whatever begins with "x-" and ends with "-400.woff2",
    // such as "x-cyrillic-400.woff2" and the file itself.
    const std::string name = file.filename().string(), script = "-latin";
    const size_t at = name.find(script);
    std::vector<fs::path> scripts;
    for (auto& other : fs::directory_iterator(file.parent_path()))
        if (const std::string found = other.path().filename().string();
            found.starts_with(name.substr(0, at + 1)) && found.ends_with(name.substr(at + script.size())))
            scripts.push_back(other.path());
    return scripts;
}

void ContentBuilder::AddFonts() {
    if (!fs::exists(_content / "styles.xml"))
        return;
    std::string styles = ReadFile(_content / "styles.xml");
    const std::string_view FONT = " font=\"";
    for (size_t at = 0; (at = styles.find(FONT, at)) != std::string::npos;) {
        at += FONT.size();
        std::string name = styles.substr(at, styles.find('"', at) - at);
        std::string path = "fonts/" + name + ".woff2";
        // Several styles may name one font. Its own file is among the scripts added below, so
        // finding that one means that the others are there too.
        if (std::any_of(_jobs.begin(), _jobs.end(), [&](const Job& job) { return job.Path == path; }))
            continue;
        // "x-latin-400" is sought at "@fontsource/x/files/x-latin-400.woff2".
        fs::path file = _packages / "@fontsource" / name.substr(0, name.find("-latin")) / "files" / (name + ".woff2");
        if (!fs::exists(file))
            throw ContentError((_content.filename() / "styles.xml").string() + ":" +
                               std::to_string(1 + std::count(styles.begin(), styles.begin() + ptrdiff_t(at), '\n')) +
                               ": there is no font \"" + name + "\"");
        for (const fs::path& script : ScriptsOf(file))
            _jobs.push_back({"fonts/" + script.filename().string(), StampOf(script), [script] { return ReadFile(script); }});
    }
}

int ContentBuilder::Run(const std::vector<const Job*>& jobs) {
    std::mutex mutex;
    int written = 0;
    try {
        InParallel(jobs.size(), [&](size_t i) {
            const bool isNew = WriteIfChanged(_built / jobs[i]->Path, jobs[i]->Make());
            // Making and writing go on side by side; only the count and _done, which the threads
            // share, need the lock.
            std::lock_guard lock(mutex);
            written += isNew;
            // Noted only once the file is written, so a job that failed keeps its old stamp or
            // none and is due again.
            _done[jobs[i]->Path] = jobs[i]->Stamp;
        });
    } catch (const ContentError&) {
        // Keeps what the other jobs achieved. The 0 in place of the stamp of the whole makes the
        // next build look at its jobs again.
        WriteState(0);
        throw;
    }
    fs::remove_all(_built / SCRATCH);
    return written;
}

void ContentBuilder::ReadState() {
    std::ifstream in(_built / STATE);
    in >> _lastStamp;
    uint64_t stamp;
    // The get takes the one space after the stamp, and the rest of the line is the path, spaces
    // included. Without a state file nothing is read, and every job is due.
    for (std::string path; in >> stamp && in.get() && std::getline(in, path);)
        _done[path] = stamp;
}

void ContentBuilder::WriteState(uint64_t stamp) const {
    std::string text = std::to_string(stamp) + "\n";
    for (auto& [path, made] : _done)
        text += std::to_string(made) + " " + path + "\n";
    WriteFile(_built / STATE, text);
}
