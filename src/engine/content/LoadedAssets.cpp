/*
 * Loads assets and parts of sheets, shares them among callers and counts who holds them.
 * ContentSystem::Load calls Hold, which finds the file and its loader, finds or enters the
 * LoadedAsset in TheContent.Assets and starts the work if need be. FinishLoading then stores the
 * object and settles Ready, on which the operations wait. A part holds its sheet, so the sheet
 * stays at least as long. A successful Hold must be matched by a Release, which leads to Drop; the
 * last one takes the asset out of the table.
 */
#include "engine/content/ContentState.h"
#include "engine/content/RunOperation.h"
#include <algorithm>

// A static inside a function is built at its first use, so loaders can be added while other static
// objects are still being built. The first entry has an empty ending and so fits any path, as
// text.
static std::vector<AssetLoader>& Loaders() {
    static std::vector<AssetLoader> all{
        {"", typeid(std::string),
         [](AssetFile file) -> std::shared_ptr<void> { return std::make_shared<std::string>(std::move(file.Bytes)); },
         [](void*) {}}};
    return all;
}
static std::vector<PartFinder>& Parts() {
    static std::vector<PartFinder> all;
    return all;
}
void ContentSystem::Add(AssetLoader loader) { Loaders().push_back(std::move(loader)); }
void ContentSystem::Add(PartFinder parts) { Parts().push_back(std::move(parts)); }

// The longest fitting ending wins, and among equals the one added last: for "a.sheet.json",
// ".sheet.json" beats ".json". The pointer leads into the vector and may dangle once another
// loader is added.
static const AssetLoader* LoaderFor(const std::string& path, const std::type_index* type) {
    const AssetLoader* best = nullptr;
    for (const AssetLoader& loader : Loaders())
        if (path.ends_with(loader.Ending) && (!type || loader.Type == *type) &&
            (!best || loader.Ending.size() >= best->Ending.size()))
            best = &loader;
    return best;
}

/// The file behind the name that can be made into `type`, or into whatever it is made for.
static Location FindFile(const std::string& name, const std::type_index* type) {
    std::vector<Location> found = Content::Locate(name, ResourceType::Asset);
    if (found.empty())
        throw ContentError("there is no asset \"" + name + "\"");
    Location best;
    size_t bestEnding = 0;
    // Of several files under one name, the one with the longest loader ending wins, and the first
    // among equals. `!best` lets in a loader with an empty ending, which 0 > 0 would keep out.
    for (const Location& location : found)
        if (const AssetLoader* loader = LoaderFor(location->InternalId, type);
            loader && (!best || loader->Ending.size() > bestEnding)) {
            best = location;
            bestEnding = loader->Ending.size();
        }
    if (!best)
        throw ContentError("nothing makes what was asked for of " + found[0]->InternalId);
    return best;
}

static const PartFinder& FinderFor(const std::string& sheet, const std::type_index* type) {
    for (const PartFinder& finder : Parts())
        if (!type || finder.Part == *type)
            for (const Location& location : Content::Locate(sheet, ResourceType::Asset))
                if (LoaderFor(location->InternalId, &finder.Sheet))
                    return finder;
    throw ContentError("nothing finds parts in \"" + sheet + "\"");
}

static std::string KeyBehind(const std::string& name) {
    std::vector<Location> found = Content::Locate(name, ResourceType::Asset);
    return found.empty() ? std::string(Catalogue::KeyOf(name)) : found[0]->Key;
}

/// Those in memory that the reference means.
static std::vector<std::shared_ptr<LoadedAsset>> FindLoaded(const std::string& name, const std::string& part,
                                                            const std::type_index* type) {
    std::vector<std::shared_ptr<LoadedAsset>> all;
    std::string key = KeyBehind(name);
    if (auto found = TheContent.Assets.find(key); found != TheContent.Assets.end())
        for (auto& asset : found->second) {
            // Files can share a key. With the key "a/b", the name "a/b.png" passes over an asset
            // from "a/b.json", while the name "a/b" accepts both.
            bool otherFile = name.starts_with(key + ".") && name != asset->Path;
            if (!otherFile && asset->Part == part && (!type || asset->Type == *type))
                all.push_back(asset);
        }
    return all;
}

// The loader is taken by value, because the list of loaders may grow and move while this waits.
// Reading and decoding run on a worker; Finish is called after that, outside the worker's
// function.
static Task<std::shared_ptr<void>> MakeAsset(Location location, AssetLoader loader) {
    for (const Location& bundle : MissingBundles({location}))
        co_await Download(bundle)->Done;
    AssetSource source = SourceOf(*location);
    std::shared_ptr<void> object;
    try {
        object = co_await OnWorker([source, decode = loader.Decode] { return decode({source.Path, source.Read()}); });
    } catch (const DamagedBundle&) {
        RemoveDamaged(source.From);
        throw;
    }
    if (!object)
        throw ContentError(location->InternalId + ": its loader made nothing of it");
    loader.Finish(object.get());
    co_return object;
}

static Task<std::shared_ptr<void>> FindPart(std::shared_ptr<LoadedAsset> sheet, std::string name, PartFinder parts) {
    // If the sheet failed to load, its error is thrown here and becomes the part's error too.
    co_await sheet->Ready;
    std::shared_ptr<void> part = parts.Find(sheet->Object, name);
    if (!part)
        throw ContentError(sheet->Path + " has no \"" + name + "\"");
    co_return part;
}

static Task<> FinishLoading(std::shared_ptr<LoadedAsset> asset, Task<std::shared_ptr<void>> work) {
    // Clears Running on success, on failure and when the coroutine is destroyed halfway, so a
    // later Hold can try again.
    struct Ended {
        ~Ended() {
            asset->Running = false;
            if (!asset->Ready.IsDone())
                asset->Ready.Fail(std::make_exception_ptr(ContentError(asset->Path + ": its loading was stopped")));
        }
        std::shared_ptr<LoadedAsset> asset;
    } ended{asset};
    try {
        asset->Object = co_await work;
        // From now on ContentSystem::Loaded may ask for this sheet again, should it leave memory.
        TheContent.RequestedSheets.erase(asset->Key);
        asset->Ready.Resolve(true);
    } catch (const std::exception&) {
        asset->Ready.Fail(std::current_exception());
    }
}

static void StartLoading(const std::shared_ptr<LoadedAsset>& asset, Task<std::shared_ptr<void>> work) {
    asset->Running = true;
    // A failed try has already settled the old Ready, so a new try needs a new one.
    asset->Ready = {};
    Start(FinishLoading(asset, std::move(work)));
}

/// One more load of the asset, which begins anew when it failed before.
static std::shared_ptr<LoadedAsset> Hold(const std::string& name, const std::string& part, const std::type_index* type) {
    const PartFinder* parts = part.empty() ? nullptr : &FinderFor(name, type);
    Location location = FindFile(name, parts ? &parts->Sheet : type);
    const AssetLoader* loader = LoaderFor(location->InternalId, parts ? &parts->Sheet : type);
    std::type_index made = parts ? parts->Part : loader->Type;
    // Searched by the file's path and the exact type made, so the same file loaded as another type
    // gets its own entry.
    std::vector<std::shared_ptr<LoadedAsset>> found = FindLoaded(location->InternalId, part, &made);
    if (found.empty()) {
        found.push_back(std::make_shared<LoadedAsset>(LoadedAsset{location->InternalId, location->Key, part, made}));
        TheContent.Assets[location->Key].push_back(found[0]);
    }
    std::shared_ptr<LoadedAsset> asset = found[0];
    asset->Holders++;
    // What is left is either new or failed before; both start here.
    if (asset->Running || asset->Object)
        return asset;
    if (parts) {
        // The sheet is held once per part, not once per try: a second try raises its Holders from
        // 1 to 2, and the line below brings it back to 1.
        auto sheet = Hold(location->InternalId, "", &parts->Sheet);
        if (asset->Sheet)
            sheet->Holders--;  // held since the first try
        asset->Sheet = sheet;
        StartLoading(asset, FindPart(sheet, part, *parts));
    } else
        StartLoading(asset, MakeAsset(location, *loader));
    return asset;
}

// At zero the asset leaves the table, along with its key if no other asset has it, and then gives
// back its sheet. The object itself lives on while another shared_ptr keeps it.
static void Drop(const std::shared_ptr<LoadedAsset>& asset) {
    if (--asset->Holders > 0)
        return;
    auto sameKey = TheContent.Assets.find(asset->Key);
    if (sameKey != TheContent.Assets.end() && std::erase(sameKey->second, asset) && sameKey->second.empty())
        TheContent.Assets.erase(sameKey);
    if (asset->Sheet)
        Drop(asset->Sheet);
}

static Task<> AwaitAsset(std::shared_ptr<LoadedAsset> asset, std::shared_ptr<OperationState> state,
                         ContentSystem::TakeResult take) {
    co_await asset->Ready;
    if (take)
        take(*state, asset->Object);
}

static Task<> Fail(std::exception_ptr error) {
    // Puts the error off to a later frame, so it isn't thrown while Load is still running.
    co_await NextFrame();
    std::rethrow_exception(error);
}

void ContentSystem::Load(const AssetReference& reference, const std::type_index* type, std::shared_ptr<OperationState> state,
                         TakeResult take) {
    // An unknown name or a missing loader becomes a failed operation instead of an exception for
    // the caller. A load that fails later keeps its hold until it is released.
    try {
        state->Asset = Hold(AssetNameOf(reference), Content::SubObjectOf(reference), type);
    } catch (const std::exception&) {
        return Start(Run(state, Fail(std::current_exception())));
    }
    Start(Run(state, AwaitAsset(state->Asset, state, take)));
}

Operation Content::Load(const AssetReference& reference) {
    auto state = std::make_shared<OperationState>();
    ContentSystem::Load(reference, nullptr, state, nullptr);
    return Operation(state);
}

// Starts no load and adds no holder. It looks for the asset itself, then for the part in a sheet
// in memory. Failing that, a part's sheet is announced through SheetRequested, once until a load
// under that key succeeds.
std::shared_ptr<void> ContentSystem::Loaded(const AssetReference& reference, std::type_index type) {
    std::string name = AssetNameOf(reference), part = Content::SubObjectOf(reference);
    for (auto& asset : FindLoaded(name, part, &type))
        if (asset->Object)
            return asset->Object;
    if (part.empty())
        return nullptr;
    for (const PartFinder& parts : Parts())
        if (parts.Part == type)
            for (auto& sheet : FindLoaded(name, "", &parts.Sheet))
                if (sheet->Object)
                    return parts.Find(sheet->Object, part);
    if (TheContent.RequestedSheets.insert(KeyBehind(name)).second)
        MainThread::Post([sheet = KeyBehind(name)] { Content::SheetRequested().Invoke(sheet); });
    return nullptr;
}

// An asset that is still loading or has failed counts as NotLoaded, since its Object is empty.
AssetState Content::StateOf(const AssetReference& reference) {
    std::string name = AssetNameOf(reference);
    for (auto& asset : FindLoaded(name, SubObjectOf(reference), nullptr))
        if (asset->Object)
            return AssetState::Loaded;
    return Locate(name, ResourceType::Asset).empty() ? AssetState::Invalid : AssetState::NotLoaded;
}

void Operation::Release() const {
    if (_state)
        if (auto asset = std::exchange(_state->Asset, nullptr))
            Drop(asset);
}

bool Content::Release(const void* object) {
    // A null object must not match, because assets that are still loading have a null Object too.
    for (auto& [key, assets] : TheContent.Assets)
        for (auto& asset : assets)
            if (object && asset->Object.get() == object) {
                // Passes a copy, since Drop may erase the very element `asset` refers to. The
                // loops must end here, as their iterators may be gone.
                Drop(std::shared_ptr<LoadedAsset>(asset));
                return true;
            }
    return false;
}

bool Content::Release(const AssetReference& reference) {
    auto found = FindLoaded(AssetNameOf(reference), SubObjectOf(reference), nullptr);
    if (!found.empty())
        Drop(found[0]);
    return !found.empty();
}

Signal<std::string>& Content::SheetRequested() {
    static Signal<std::string> signal;
    return signal;
}
