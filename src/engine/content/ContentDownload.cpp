/*
 * Brings the server's catalogue and its bundles to the device. Initialization takes the saved
 * catalogue if it can, and otherwise fetches one, checks its hash and saves it. Keys are turned
 * into locations and those into a list of missing bundles, which is either summed up for the
 * download size or handed to Download. Running transfers stand in TheContent.Downloads by bundle
 * id, so operations that need the same bundle wait for one transfer.
 */
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/content/ContentState.h"
#include "engine/content/RunOperation.h"
#include <algorithm>

namespace fs = std::filesystem;

static Task<std::string> Get(std::string file, HttpRequest request) {
    request.Url = TheContent.Server.Url + "/" + file;
    // Kept for the error text, because the request is moved away in the next step.
    std::string url = request.Url;
    HttpReply reply = co_await TheContent.Server.Send(std::move(request));
    if (reply.NetworkError || reply.Status != 200)
        throw ContentError(url + ": " +
                           (reply.NetworkError ? reply.Error : "the server answered " + std::to_string(reply.Status)));
    co_return std::move(reply.Body);
}

static Task<Hash128> GetServerHash() {
    std::string text = co_await Get("catalogue.hash", {.MostBytes = 1000});
    Hash128 hash;
    // Takes the first 32 characters, so a line break after the digits doesn't matter; a shorter
    // text is refused by Parse.
    if (!Hash128::Parse(std::string_view(text).substr(0, 32), hash))
        throw ContentError(TheContent.Server.Url + "/catalogue.hash: is no hash");
    co_return hash;
}

static fs::path SavedCatalogue() { return TheContent.Server.Folder / "catalogue.xml"; }

// TheContent changes last, so a failed request, a wrong hash, a parse error or a failed write
// leaves the catalogue in memory as it was. Hashing and parsing run on a worker, with copies of
// the texts they need.
static Task<> GetCatalogue() {
    Hash128 hash = co_await GetServerHash();
    std::string text = co_await Get("catalogue.xml", {});
    std::string name = TheContent.Server.Url + "/catalogue.xml";
    auto catalogue = co_await OnWorker([text, name, hash] {
        if (Hash128::Of(text) != hash)
            throw ContentError(name + ": has the wrong hash");
        return Catalogue::Parse(name, text);
    });
    WriteFile(SavedCatalogue(), text);
    TheContent.OfServer = catalogue;
    TheContent.ServerHash = hash;
}

// Makes no request: ServerHash becomes the hash of the saved text, and FindUpdates later compares
// it with the server's. A FileError, which includes ContentError, gives false, and InitializeNow
// then fetches the catalogue.
static bool TakeSavedCatalogue() {
    if (!fs::exists(SavedCatalogue()))
        return false;
    try {
        std::string text = ReadFile(SavedCatalogue());
        TheContent.OfServer = Catalogue::Parse(SavedCatalogue().string(), text);
        TheContent.ServerHash = Hash128::Of(text);
        return true;
    } catch (const FileError& error) {
        Log::Warn("The saved catalogue is fetched again: {0}", std::string(error.what()));
        return false;
    }
}

static Task<> InitializeNow() {
    if (TheContent.Server.Send && !TakeSavedCatalogue())
        co_await GetCatalogue();
}

Operation Content::Initialize() {
    // A running or succeeded initialization is shared by later callers; a failed one is begun
    // again.
    if (!TheContent.Initialization || TheContent.Initialization.Status() == OperationStatus::Failed)
        TheContent.Initialization = Begin(InitializeNow());
    return TheContent.Initialization;
}

static Task<std::vector<std::string>> FindUpdates() {
    std::vector<std::string> names;
    if (TheContent.OfServer && co_await GetServerHash() != TheContent.ServerHash)
        names.push_back(TheContent.OfServer->Name());
    co_return names;
}

OperationOf<std::vector<std::string>> Content::CheckForCatalogueUpdates() { return Begin(FindUpdates()); }

static Task<> Update(std::vector<std::string> names) {
    if (!names.empty())
        co_await GetCatalogue();
}

Operation Content::UpdateCatalogues(std::vector<std::string> names) { return Begin(Update(std::move(names))); }

static std::vector<Location> LocateAll(const std::vector<std::string>& keys) {
    std::vector<Location> all;
    std::set<Location> met;
    std::string unknown;
    for (const std::string& key : keys) {
        std::vector<Location> found = Content::Locate(key);
        if (found.empty())
            unknown += (unknown.empty() ? "\"" : ", \"") + key + "\"";
        // Keeps the order in which locations are first found: if one key leads to X and the next
        // to X and Y, the result is X, Y.
        for (Location& location : found)
            if (met.insert(location).second)
                all.push_back(std::move(location));
    }
    if (!unknown.empty() && TheContent.OfServer) {  // a built folder has all assets, but no labels
        // When some keys are known, the unknown ones cost a warning and the rest go on.
        if (all.empty())
            throw ContentError("no content is known as " + unknown);
        Log::Warn("No content is known as {0}", unknown);
    }
    return all;
}

std::vector<Location> MissingBundles(const std::vector<Location>& locations) {
    std::vector<Location> missing;
    std::set<Location> met;
    // `met` is asked before the cache, so a bundle that several assets need is looked up and
    // listed once. std::for_each copies this lambda, but its captures by reference keep both lists
    // shared.
    auto look = [&](const Location& location) {
        if (location->Data && met.insert(location).second && !TheContent.Cache.Contains(*location->Data))
            missing.push_back(location);
    };
    for (const Location& location : locations) {
        look(location);
        std::for_each(location->Dependencies.begin(), location->Dependencies.end(), look);
    }
    return missing;
}

static Task<int64_t> MeasureDownload(std::vector<std::string> keys) {
    int64_t sum = 0;
    for (const Location& bundle : MissingBundles(LocateAll(keys)))
        sum += bundle->Data->Size;
    co_return sum;
}

OperationOf<int64_t> Content::GetDownloadSize(std::vector<std::string> keys) { return Begin(MeasureDownload(std::move(keys))); }

static Task<std::vector<Location>> FindLocations(std::vector<std::string> keys) { co_return LocateAll(keys); }

OperationOf<std::vector<Location>> Content::LoadResourceLocations(std::vector<std::string> keys) {
    return Begin(FindLocations(std::move(keys)));
}

static Task<> GetBundle(Location bundle, std::shared_ptr<BundleDownload> download) {
    const BundleOptions& options = *bundle->Data;
    BundleCache cache = TheContent.Cache;
    // Progress is held between 0 and TotalBytes: with a total of 1000, a reported 1200 counts as
    // 1000.
    HttpRequest request{.MostBytes = size_t(options.Size),
                        .ToFile = cache.UnfinishedFileOf(options),
                        .OnProgress = [download](int64_t done, int64_t) {
                            download->Bytes.DownloadedBytes = std::clamp<int64_t>(done, 0, download->Bytes.TotalBytes);
                        }};
    fs::create_directories(fs::path(request.ToFile).parent_path());
    co_await Get(bundle->InternalId, std::move(request));
    co_await OnWorker([cache, options] { cache.Accept(options); });
    download->Bytes.DownloadedBytes = download->Bytes.TotalBytes;
}

static Task<> RunDownload(Location bundle, std::shared_ptr<BundleDownload> download) {
    // The destructor also runs when the coroutine is destroyed while it waits. The entry then
    // leaves the map, so a later Download starts afresh, and those waiting on Done get an error
    // instead of waiting for ever.
    struct Ended {
        ~Ended() {
            TheContent.Downloads.erase(id);
            if (!download->Done.IsDone())
                download->Done.Fail(std::make_exception_ptr(ContentError("the download was stopped")));
        }
        std::string id;
        std::shared_ptr<BundleDownload> download;
    } ended{bundle->InternalId, download};
    try {
        co_await GetBundle(bundle, download);
        download->Done.Resolve(true);
    } catch (const std::exception&) {
        download->Done.Fail(std::current_exception());
    }
}

std::shared_ptr<BundleDownload> Download(const Location& bundle) {
    if (auto running = TheContent.Downloads.find(bundle->InternalId); running != TheContent.Downloads.end())
        return running->second;
    auto download = std::make_shared<BundleDownload>();
    download->Bytes.TotalBytes = bundle->Data->Size;
    // Entered before the start: a task that ended at once would otherwise find nothing to erase
    // and leave a finished entry behind.
    TheContent.Downloads[bundle->InternalId] = download;
    Start(RunDownload(bundle, download));
    return download;
}

// One failure doesn't end the waiting. If the second and third of four downloads fail, the fourth
// is still awaited, and then the second's error is thrown.
static Task<> AwaitAll(std::vector<std::shared_ptr<BundleDownload>> downloads) {
    std::exception_ptr fault;
    for (auto& download : downloads)
        try {
            co_await download->Done;
        } catch (const std::exception&) {
            if (!fault)
                fault = std::current_exception();
        }
    if (fault)
        std::rethrow_exception(fault);
}

Operation Content::DownloadDependencies(const std::vector<Location>& locations) {
    auto state = std::make_shared<OperationState>();
    std::vector<std::shared_ptr<BundleDownload>> downloads;
    for (const Location& bundle : MissingBundles(locations)) {
        downloads.push_back(Download(bundle));
        // This pointer shares ownership of the whole BundleDownload but points at its Bytes, so
        // the operation's progress follows the transfer and stays readable after the map has let
        // go of it.
        state->Downloads.emplace_back(downloads.back(), &downloads.back()->Bytes);
    }
    if (downloads.empty())
        Completion(state).Succeed();
    else
        Start(Run(state, AwaitAll(std::move(downloads))));
    return Operation(state);
}
