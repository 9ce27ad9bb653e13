#include "engine/canvas/Pictures.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/content/Content.h"
#include "engine/render/Gl.h"

static std::function<std::optional<std::string>(const std::string&)> Source;
static std::unordered_map<std::string, std::weak_ptr<PictureSheet>> InMemory;

struct PreloadedSheet {
    std::string Path;
    std::shared_ptr<PictureSheet> Sheet;
};

static std::shared_ptr<PreloadedSheet> Decode(AssetFile file) {
    auto sheet = std::make_shared<PictureSheet>(std::move(file.Bytes));
    return std::make_shared<PreloadedSheet>(std::move(file.Path), std::move(sheet));
}

static Task<> Unpack(Pictures::Found picture) {
    co_await PictureSheet::Unpack(picture.Sheet, picture.Part);
    Pictures::OnArrival().Invoke();
}

/// One picture after the other, so that no screen waits for its own, until nobody else holds the sheet. They leave room for what
/// is shown.
static Task<> UnpackAhead(std::shared_ptr<PictureSheet> sheet) {
    const double UNTIL_HOME_IS_THERE = 4;  // seconds; until then, what is shown needs every thread
    const int FRAMES_BETWEEN = 2;          // or one would feel it
    const int64_t MOST_BYTES = 192 << 20;
    co_await RealSeconds(UNTIL_HOME_IS_THERE);
    for (const std::string& name : sheet->Names()) {
        PictureSheet::Part* part = sheet->Find(name);
        if (part->IsUnpacked || part->IsBeingUnpacked || (!sheet->HasPageOf(*part) && GlTexture::InUse().Bytes > MOST_BYTES))
            continue;
        if (sheet.use_count() == 1 || !Gl::HasWindow())
            co_return;
        co_await Unpack({sheet, part});
        co_await WaitForFrames(FRAMES_BETWEEN);
    }
}

bool Pictures::Prepare(const Found& picture) {
    if (picture.Part->IsUnpacked || !Gl::HasWindow())
        return true;
    if (!picture.Part->IsBeingUnpacked)
        Start(Unpack(picture));
    return false;
}

static void Finish(PreloadedSheet& loaded) {
    if (auto shown = InMemory[loaded.Path].lock(); shown && shown->Bytes() == loaded.Sheet->Bytes())
        loaded.Sheet = shown;
    InMemory[loaded.Path] = loaded.Sheet;
    if (Gl::HasWindow())
        Start(UnpackAhead(loaded.Sheet));
    Pictures::OnArrival().Invoke();
}

static std::shared_ptr<Pictures::Found> PartOf(const std::shared_ptr<PreloadedSheet>& loaded, const std::string& name) {
    PictureSheet::Part* part = loaded->Sheet->Find(name);
    return part ? std::make_shared<Pictures::Found>(loaded->Sheet, part) : nullptr;
}

static std::shared_ptr<PictureSheet> Read(const std::string& path) {
    try {
        std::optional<std::string> bytes = Source ? Source(path) : std::nullopt;
        return bytes ? std::make_shared<PictureSheet>(std::move(*bytes)) : nullptr;
    } catch (const std::exception& error) {
        Log::Error(path + ": " + error.what());
        return nullptr;
    }
}

Pictures::Found Pictures::Find(const AssetReference& picture) {
    if (auto preloaded = Content::Loaded<Found>(picture))
        return *preloaded;
    const size_t slash = picture.Path.rfind('/');
    const std::string path = picture.Path.substr(0, slash) + ".sheet";
    std::shared_ptr<PictureSheet> sheet = InMemory[path].lock();
    if (!sheet)
        InMemory[path] = sheet = Read(path);
    return {sheet, sheet ? sheet->Find(picture.Path.substr(slash + 1)) : nullptr};
}

Signal<>& Pictures::OnArrival() {
    static Signal<> signal;
    return signal;
}

static int DropsOfPages = 0;
int Pictures::Generation() { return DropsOfPages; }

void Pictures::MakeRoom(int64_t bytes) {
    const int LATELY = 60;  // frames
    while (GlTexture::InUse().Bytes > bytes) {
        std::shared_ptr<PictureSheet> holder;
        const GlTexture* oldest = nullptr;
        for (auto& [path, known] : InMemory)
            if (auto sheet = known.lock())
                if (const GlTexture* page = sheet->OldestPage(); page && (!oldest || page->LastUsed() < oldest->LastUsed())) {
                    holder = sheet;
                    oldest = page;
                }
        if (!oldest || oldest->LastUsed() > Time::Frame() - LATELY)
            return;
        holder->DropPage(oldest);
        DropsOfPages++;
    }
}

void Pictures::SetSource(std::function<std::optional<std::string>(const std::string&)> source) { Source = std::move(source); }

static const bool Registered = [] {
    Content::AddLoader<PreloadedSheet>(".sheet", Decode, Finish);
    Content::AddParts<PreloadedSheet, Pictures::Found>(PartOf);
    return true;
}();
