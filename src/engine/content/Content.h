#pragma once
#include "engine/base/AssetReference.h"
#include "engine/base/Signal.h"
#include "engine/content/BundleCache.h"
#include "engine/content/Catalogue.h"
#include "engine/content/ContentError.h"
#include "engine/content/Operation.h"
#include "engine/http/Http.h"
#include <typeindex>

/// Hands out bundles and their catalogue, as `build-content` writes them.
struct ContentServer {
    std::string Url;
    std::filesystem::path Folder;                      // on the device, for the catalogue and the bundles
    std::function<Task<HttpReply>(HttpRequest)> Send;  // Http::Send
};

/// What a loader makes an asset from.
struct AssetFile {
    std::string Path, Bytes;
};

enum class AssetState { Invalid, NotLoaded, Loaded };

/// All that lies in `content/`, wherever it comes from: a built folder, or bundles that a server hands out.
/// An asset is named by its path, with or without its ending, or by its id; a part of it by "sheets/Home#shop". A .sheet
/// stands for a folder: "pictures/things/gold" is a part of "pictures/things.sheet".
namespace Content {

/// Takes assets straight from a built folder. Those of a server come first.
void UseFolder(const std::filesystem::path& built);
void UseServer(ContentServer server);
/// A folder that the build puts beside the program: all "content", what is "shipped" with the client, the "bundles" for a server.
std::filesystem::path FolderBesideProgram(std::string_view name = "content");
/// Forgets sources, loaded assets and what is under way; loaders stay.
void Shutdown();

// What there is.

std::vector<std::shared_ptr<const Catalogue>> Locators();
/// Over all locators, each once. Where nothing is known of the key, the list is empty.
std::vector<Location> Locate(std::string_view key, ResourceType type = ResourceType::Any);
/// The id of the asset, without its part; of an unknown one its path.
std::string IdOf(const AssetReference& reference);
/// "shop" of "sheets/Home#shop"
std::string SubObjectOf(const AssetReference& reference);
/// The paths below a folder, in order; `ending` with its dot.
std::vector<std::string> Paths(std::string_view folder, std::string_view ending = {});
/// Whether it can be read without a download.
bool IsOnDevice(std::string_view key);
/// An asset's bytes, now. Throws ContentError when it isn't there or must be downloaded first.
std::string Read(std::string_view key);
/// The same for many at once, on another thread.
Task<std::shared_ptr<std::vector<std::string>>> ReadAside(std::vector<std::string> keys);

// Download.

/// Takes the catalogue of the last run, or the server's. While it runs and once it succeeded, everybody gets the same operation.
Operation Initialize();
/// The names of the catalogues that the server has a newer version of.
OperationOf<std::vector<std::string>> CheckForCatalogueUpdates();
/// What is loaded stays as it is, and running loads end as they began.
Operation UpdateCatalogues(std::vector<std::string> names);
/// How many bytes must still be downloaded for these keys and labels. Unknown ones are skipped, unless all are.
OperationOf<int64_t> GetDownloadSize(std::vector<std::string> keys);
/// The locations of all keys, each once.
OperationOf<std::vector<Location>> LoadResourceLocations(std::vector<std::string> keys);
/// Downloads the bundles that these locations need. When all are there, the answer is done at once.
Operation DownloadDependencies(const std::vector<Location>& locations);
BundleCache& Cache();

// Assets in memory. Each load is one hold; an asset goes with the last.

template <class T> OperationOf<std::shared_ptr<T>> Load(const AssetReference& reference);
/// As whatever the loader for its file makes.
Operation Load(const AssetReference& reference);
/// The loaded object or nothing, without waiting. A part is also there while its sheet is loaded.
template <class T> std::shared_ptr<T> Loaded(const AssetReference& reference);
/// Loaded: somebody holds this very asset, or part.
AssetState StateOf(const AssetReference& reference);

/// Gives back one load of the asset that this object is, as `operation.Release()` does for its own; false when it is none.
bool Release(const void* object);
/// Gives back one load of the asset; false when nobody holds it.
bool Release(const AssetReference& reference);

/// Somebody wanted to show a part of this sheet, which isn't loaded. Once it is, its parts read as loaded by themselves.
Signal<std::string>& SheetRequested();

// Kinds of assets. Whoever owns a kind adds its loader before the first load. Any file can be loaded as std::string.

/// `decode` runs on another thread and touches nothing shared; `finish` runs on the main thread.
template <class T>
void AddLoader(std::string ending, std::shared_ptr<T> (*decode)(AssetFile file), void (*finish)(T& asset) = nullptr);
/// How to find a part by its name: nothing where there is none.
template <class Sheet, class Part>
void AddParts(std::shared_ptr<Part> (*find)(const std::shared_ptr<Sheet>& sheet, const std::string& name));

}  // namespace Content

// How the templates above reach what has no types.
struct AssetLoader {
    std::string Ending;
    std::type_index Type;
    std::function<std::shared_ptr<void>(AssetFile)> Decode;
    std::function<void(void*)> Finish;
};
struct PartFinder {
    std::type_index Sheet, Part;
    std::function<std::shared_ptr<void>(const std::shared_ptr<void>&, const std::string&)> Find;
};
struct ContentSystem {
    using TakeResult = void (*)(OperationState& state, const std::shared_ptr<void>& object);
    static void Load(const AssetReference& reference, const std::type_index* type, std::shared_ptr<OperationState> state,
                     TakeResult take);
    static std::shared_ptr<void> Loaded(const AssetReference& reference, std::type_index type);
    static void Add(AssetLoader loader);
    static void Add(PartFinder parts);
};

template <class T> OperationOf<std::shared_ptr<T>> Content::Load(const AssetReference& reference) {
    auto state = std::make_shared<ResultState<std::shared_ptr<T>>>();
    std::type_index type = typeid(T);
    ContentSystem::Load(reference, &type, state, [](OperationState& state, const std::shared_ptr<void>& object) {
        static_cast<ResultState<std::shared_ptr<T>>&>(state).Result = std::static_pointer_cast<T>(object);
    });
    return OperationOf<std::shared_ptr<T>>(state);
}

template <class T> std::shared_ptr<T> Content::Loaded(const AssetReference& reference) {
    return std::static_pointer_cast<T>(ContentSystem::Loaded(reference, typeid(T)));
}

template <class T> void Content::AddLoader(std::string ending, std::shared_ptr<T> (*decode)(AssetFile), void (*finish)(T&)) {
    ContentSystem::Add(AssetLoader{std::move(ending), typeid(T), decode, [finish](void* asset) {
                                       if (finish)
                                           finish(*static_cast<T*>(asset));
                                   }});
}

template <class Sheet, class Part>
void Content::AddParts(std::shared_ptr<Part> (*find)(const std::shared_ptr<Sheet>&, const std::string&)) {
    ContentSystem::Add(
        PartFinder{typeid(Sheet), typeid(Part), [find](const std::shared_ptr<void>& sheet, const std::string& name) {
                       return std::shared_ptr<void>(find(std::static_pointer_cast<Sheet>(sheet), name));
                   }});
}
