/*
 * Turns a panel's strokes into quads in one vertex buffer, grouped into few draw calls, and
 * reports the places on the screen that changed. Split cuts strokes into parts and gathers
 * neighbours of equal shader and texture into runs; CallFor assigns a run to a call without
 * upsetting what lies on what. Send first tries to overwrite changed strokes in place through
 * Replace, and falls back on SendAll, which rebuilds everything. Runs therefore keep spare room
 * and generous bounds. CallsAt then narrows the calls to those that touch a given place.
 */
#include "engine/canvas/CanvasLayer.h"
#include "engine/canvas/Widget.h"
#include "engine/render/Gl.h"
#include <algorithm>
#include <array>
#include <bit>
#include <epoxy/gl.h>
#include <functional>

// Needs a current GL context, as does the destructor.
CanvasLayer::CanvasLayer() { glGenBuffers(1, &_buffer); }
CanvasLayer::~CanvasLayer() { glDeleteBuffers(1, &_buffer); }

static constexpr int CELL = 8;  // pixels

/// Left, top, right and bottom of all that it may touch.
static Vec4 BoundsOf(const Quad& quad) {
    Vec2 half = quad.Half + quad.Reach, axis = glm::abs(quad.Axis);
    // The box round a turned rectangle: half sizes of 10 and 4 with an axis of (0, 1) become 4 and
    // 10.
    half = {glm::dot(axis, half), axis.y * half.x + axis.x * half.y};
    half *= glm::abs(quad.Stretch);
    return {quad.Center - half, quad.Center + half};
}

static bool HasEffects(const Quad& quad, int screenHeight) {
    const Vec4 bounds = BoundsOf(quad);
    const float band = 44 * float(screenHeight) / 1080;  // as in Effects()
    // The shine is measured along x + y / 2, which within the bounds is least at the top left and
    // greatest at the bottom right.
    bool shines = quad.Shine > bounds.x + bounds.y / 2 - band && quad.Shine < bounds.z + bounds.w / 2 + band;
    return quad.Dissolve > 0 || quad.Boost || shines || quad.Sweep < 1;
}

static bool IsUpright(const Quad& quad) { return quad.Axis.x > 0 && quad.Axis.y == 0 && quad.Stretch == Vec2(1, 1); }

/// Whether the quad's mask may take something of that part of it.
static bool IsMasked(const Quad& quad, Vec4 part) {
    if (quad.Mask.z <= 0)
        return false;
    const Vec2 middle(quad.Mask), half(quad.Mask.z, quad.Mask.w);
    // How far the part stays inside the mask on each axis. With 10 pixels to spare both ways, a
    // corner of 16 takes nothing (20 is not below 18), while a corner of 20 may (20 is below 22).
    const Vec2 spare = half - glm::max(middle - Vec2(part), Vec2(part.z, part.w) - middle);
    return std::min(spare.x, spare.y) < 1 || spare.x + spare.y < std::abs(quad.MaskCorner) + 2;
}

/// A frame's numbers, by the names that the shader has for them.
struct FrameNumbers {
    Vec4 Shape, FillTop, FillLow, EdgeTop, EdgeLow, LineColor, ShadeColor, ShadowColor, GlowColor, Depth, Around, StudColor;

    bool HasRim() const { return Shape.z > 0 || Depth.y > 0; }
    bool IsHollow() const { return FillTop.a + FillLow.a <= 0 && Around.y <= 0 && Around.z <= 0; }
};
// The bit_cast below needs equal sizes. The order of the fields must match the table as well, and
// that isn't checked here.
static_assert(sizeof(FrameNumbers) == FrameLook::TEXELS * sizeof(Vec4));

static FrameNumbers NumbersOf(const Quad& frame) {
    std::array<float, FrameLook::TEXELS * 4> row;
    std::copy_n(&StyleSheet::FrameTable()[frame.Look * row.size()], row.size(), row.begin());
    return std::bit_cast<FrameNumbers>(row);
}

void CanvasLayer::AddPart(Quad quad, Vec4 part, Shader shader, const GlTexture* texture) {
    const Vec4 clip = quad.Clip;  // a pixel counts by its middle
    // A part from 10.4 to 20.6 becomes 10 to 21, which is pixels 10 to 20. Parts that share an
    // edge round it alike, so they neither overlap nor leave a gap.
    const Vec2 from = glm::ceil(glm::max(Vec2(part), Vec2(clip)) - 0.5f),
               to = glm::ceil(glm::min(Vec2(part.z, part.w), Vec2(clip.z, clip.w)) - 0.5f);
    if (!(from.x < to.x && from.y < to.y))
        return;
    if (_newRuns.empty() || _newRuns.back().With != shader || _newRuns.back().Texture != texture)
        _newRuns.push_back({shader, texture, from, to, _parts.size(), 0});
    Run& run = _newRuns.back();
    run.From = glm::min(run.From, from);
    run.To = glm::max(run.To, to);
    run.Count++;
    // Only the clip is narrowed. The quad keeps its full shape, so the pieces of a split frame
    // still fit together as one.
    quad.Clip = {from, to};
    _parts.push_back(quad);
}

/// A large one as its inside and the four sides round that. What is clear, as most that only takes taps, isn't drawn.
void CanvasLayer::AddFrame(const Quad& quad) {
    const float SOFT = 2, WORTH_IT = 16, LARGE = 200;  // pixels; what is small doesn't pay for another call
    const FrameNumbers numbers = NumbersOf(quad);
    const bool hasOwnFill = (quad.Top | quad.Low) >> 24, isHollow = numbers.IsHollow() && !hasOwnFill;
    if (isHollow && !numbers.HasRim())
        return;
    const Vec4 all = BoundsOf(quad);
    // The split below cuts along the screen's axes, so a turned or stretched frame goes whole, as
    // does one with effects.
    if (HasEffects(quad, _screen.y) || !IsUpright(quad))
        return AddPart(quad, all, ANY);
    const bool isLarge = (all.z - all.x) * (all.w - all.y) > LARGE * LARGE;
    const Shader shader = IsMasked(quad, all) ? MASKED_FRAME : isLarge && !numbers.HasRim() ? RIMLESS : FRAME;
    // Rounded inwards to whole pixels: a half size of 100 with a rim of 8 leaves 90, which round a
    // center of 200 is 110 to 290.
    const Vec2 half = quad.Half - quad.Rim - SOFT, from = glm::ceil(quad.Center - half), to = glm::floor(quad.Center + half);
    // The inside is drawn by FILL, so it is split off only where the mask takes nothing of it. A
    // hollow frame draws no inside, and its mask doesn't matter here.
    if (std::min(half.x, half.y) * 2 < WORTH_IT || (!isHollow && IsMasked(quad, {from, to})))
        return AddPart(quad, all, shader);
    // Top and bottom take the full width, left and right only the height between them. Without
    // overlap, no translucent pixel is blended twice.
    for (Vec4 side : {Vec4(all.x, all.y, all.z, from.y), Vec4(all.x, to.y, all.z, all.w), Vec4(all.x, from.y, from.x, to.y),
                      Vec4(to.x, from.y, all.z, to.y)})
        AddPart(quad, side, shader);
    if (!isHollow)
        AddPart(quad, {from, to}, FILL);
}

void CanvasLayer::Split(const Strokes& strokes) {
    _newRuns.clear();
    for (const Strokes::Batch& batch : strokes.Batches())
        for (const Quad& quad : std::span(strokes.Quads()).subspan(batch.First, batch.Count)) {
            if (quad.Kind == Quad::FRAME) {
                AddFrame(quad);
                continue;
            }
            const Vec4 all = BoundsOf(quad);
            // Plain quads can take the narrower shaders. A picture that is only turned or masked
            // still has one of its own, while effects need ANY.
            const bool hasEffects = HasEffects(quad, _screen.y), isPlain = !hasEffects && IsUpright(quad) && !IsMasked(quad, all);
            if (quad.Kind == Quad::PICTURE)
                AddPart(quad, all, isPlain ? PICTURE : hasEffects ? ANY : TURNED_PICTURE, batch.Texture);
            else
                AddPart(quad, all, quad.Kind == Quad::GLYPH && isPlain ? GLYPH : ANY);
        }
}

/// The earliest call that suits it and comes after all that it lies on.
size_t CanvasLayer::CallFor(const Run& run) {
    auto cellOf = [&](Vec2 pixel) { return glm::ivec2(glm::clamp(pixel / float(CELL), Vec2(0), Vec2(_cells - 1))); };
    // To is exclusive, so the last pixel covered is one before it.
    const glm::ivec2 first = cellOf(run.From), last = cellOf(run.To - 1.f);
    auto row = [&](int y) { return std::span(&_topCalls[size_t(y * _cells.x + first.x)], size_t(last.x - first.x + 1)); };
    uint16_t call = 0;
    // Starts at the highest call recorded in the cells touched. If they hold 0 and 2, call 1 is
    // out of the question, as it would be drawn beneath call 2. Call 2 itself will do, since later
    // runs stand later within a call.
    for (int y = first.y; y <= last.y; y++)
        for (uint16_t top : row(y))
            call = std::max(call, top);
    while (call < _calls.size() && (_calls[call].With != run.With || _calls[call].Texture != run.Texture))
        call++;
    if (call == _calls.size())
        _calls.push_back({run.With, run.Texture});
    // Later runs over these cells can't go into an earlier call. The value is at least as high as
    // the ones it replaces.
    for (int y = first.y; y <= last.y; y++)
        std::ranges::fill(row(y), call);
    return call;
}

/// What has changed is likely to change back: a run keeps the room that it had, unless it is on its way across the screen.
void CanvasLayer::MakeRoom(size_t spareQuads, std::span<const Run> before) {
    const Vec2 LETTERS_PLAY(CELL, CELL / 2);  // other letters are a little wider or higher
    auto area = [](Vec2 size) { return size.x * size.y; };
    for (size_t i = 0; i < _newRuns.size(); i++) {
        Run& run = _newRuns[i];
        // Spare quads go to the last run only; the others get just the room that they fill.
        run.Room = run.Count + (i + 1 == _newRuns.size() ? spareQuads : 0);
        if (run.With == GLYPH) {
            run.From -= LETTERS_PLAY;
            run.To += LETTERS_PLAY;
        }
        if (i >= before.size())
            continue;
        const Vec2 from = glm::min(run.From, before[i].From), to = glm::max(run.To, before[i].To);
        // A box of 100 x 20 that moved by 50 makes a union of 3000 against 2 * 2000 and keeps it.
        // Moved by 150, the union is 5000, and the new box stands alone.
        if (area(to - from) <= 2 * area(run.To - run.From)) {
            run.From = from;
            run.To = to;
        }
    }
}

/// Equal versions are equal pictures, if they still lie on one another in the same order.
void CanvasLayer::CompareWith(const std::vector<Sent>& oldSent, const std::vector<Run>& oldRuns,
                              std::vector<Vec4>& changed) const {
    auto versionsOf = [](const std::vector<Sent>& all) {
        std::vector<uint64_t> versions;
        for (const Sent& sent : all)
            versions.push_back(sent.Version);
        return versions;
    };
    std::vector<uint64_t> before = versionsOf(oldSent), after = versionsOf(_sent);
    auto sorted = [](std::vector<uint64_t> versions) {
        std::ranges::sort(versions);
        return versions;
    };
    const std::vector<uint64_t> sortedBefore = sorted(before), sortedAfter = sorted(after);
    auto isIn = [](const std::vector<uint64_t>& versions) {
        return [&](uint64_t version) { return std::ranges::binary_search(versions, version); };
    };
    // Leaves in both lists only what they share, in its order. From 1 2 3 to 1 4 3 both become 1
    // 3, so only the places of 2 and 4 have changed. If the shared ones differ in order,
    // everything counts as changed.
    std::erase_if(before, std::not_fn(isIn(sortedAfter)));
    std::erase_if(after, std::not_fn(isIn(sortedBefore)));
    const bool sameOrder = before == after;
    auto add = [&](const std::vector<Sent>& all, const std::vector<Run>& runs, const std::vector<uint64_t>& others) {
        for (const Sent& sent : all)
            if (!sameOrder || !isIn(others)(sent.Version))
                for (const Run& run : std::span(runs).subspan(sent.FirstRun, sent.Runs))
                    changed.push_back(run.Place());
    };
    // Old places count as well as new ones, since what has gone from a place must be redrawn there
    // too.
    add(oldSent, oldRuns, sortedAfter);
    add(_sent, _runs, sortedBefore);
}

/// Some show what a camera or a film shows; their quads stay the same.
void CanvasLayer::FollowTextures(std::vector<Vec4>& changed) {
    for (size_t i = 0; i < _calls.size(); i++) {
        const GlTexture* texture = _calls[i].Texture;
        if (!texture)
            continue;
        // Told for textures that haven't changed as well, since they are still being drawn.
        texture->StaysInUse();
        if (std::exchange(_calls[i].Changes, texture->Changes()) == texture->Changes())
            continue;
        for (const Run& run : _runs)
            if (run.Call == i)
                changed.push_back(run.Place());
    }
}

void CanvasLayer::SendAll(std::vector<Vec4>& changed) {
    const std::vector<Sent> oldSent = std::exchange(_sent, {});
    const std::vector<Run> oldRuns = std::exchange(_runs, {});
    const std::vector<Call> oldCalls = std::exchange(_calls, {});
    _parts.clear();
    // One cell more each way covers the remainder where the screen isn't a multiple of CELL.
    _cells = _screen / CELL + 1;
    _topCalls.assign(size_t(_cells.x * _cells.y), 0);
    for (const Strokes* strokes : _list) {
        Split(*strokes);
        // Old and new strokes are matched by their position in the list, which means something
        // only while the list is as long as before.
        const Sent old = oldSent.size() == _list.size() ? oldSent[_sent.size()] : Sent{};
        const size_t quads = strokes->Quads().size();
        // At most as many spare quads as there are quads: with Most() at 100, 10 quads get 10 more
        // and 80 get 20.
        MakeRoom(std::min(strokes->Most() - quads, quads), std::span(oldRuns).subspan(old.FirstRun, old.Runs));
        _sent.push_back({strokes->Version(), _runs.size(), _newRuns.size()});
        for (Run& run : _newRuns) {
            run.Call = CallFor(run);
            // The place within the call counts rooms, not quads, so a run can grow later without
            // moving its neighbours.
            run.At = std::exchange(_calls[run.Call].Count, _calls[run.Call].Count + run.Room);
            _runs.push_back(run);
        }
    }
    size_t count = 0;
    for (Call& call : _calls) {
        // Possible only now that the counts are final: calls of 3, 5 and 2 quads begin at 0, 3 and
        // 8.
        call.First = std::exchange(count, count + call.Count);
        // Carries the texture's change count over to the rebuilt call, so that FollowTextures
        // doesn't report a texture that stayed the same.
        if (const auto old = std::ranges::find(oldCalls, call.Texture, &Call::Texture); old != oldCalls.end())
            call.Changes = old->Changes;
    }
    CompareWith(oldSent, oldRuns, changed);
    std::vector<Quad> quads(count);  // an empty one draws nothing
    for (const Run& run : _runs)
        std::copy_n(&_parts[run.First], run.Count, &quads[_calls[run.Call].First + run.At]);
    // Goes to the buffer that Send has bound.
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(count * sizeof(Quad)), quads.data(), GL_DYNAMIC_DRAW);
}

/// False when the new quads need more room, in the buffer or on the screen, or other shaders.
bool CanvasLayer::Replace(Sent& sent, const Strokes& strokes, std::vector<Vec4>& changed) {
    _parts.clear();
    Split(strokes);
    const std::span runs(_runs.data() + sent.FirstRun, sent.Runs);
    auto fits = [](const Run& run, const Run& old) {
        return run.With == old.With && run.Texture == old.Texture && run.Count <= old.Room &&
               glm::min(run.From, old.From) == old.From && glm::max(run.To, old.To) == old.To;
    };
    // The number of runs must match too. A run may not leave its old bounds, because its call was
    // chosen by what lay under them; outside, it could end up beneath or above the wrong things.
    if (!std::ranges::equal(_newRuns, runs, fits))
        return false;
    std::vector<Quad> quads;
    for (size_t i = 0; i < runs.size(); i++) {
        // The whole room is written: with room for 12 and 9 new quads, the last 3 are cleared of
        // what stood there.
        quads.assign(runs[i].Room, {});
        std::copy_n(&_parts[_newRuns[i].First], _newRuns[i].Count, quads.begin());
        changed.push_back(runs[i].Place());
        glBufferSubData(GL_ARRAY_BUFFER, GLintptr((_calls[runs[i].Call].First + runs[i].At) * sizeof(Quad)),
                        GLsizeiptr(quads.size() * sizeof(Quad)), quads.data());
    }
    // If a later stroke doesn't fit and SendAll follows, this one passes as unchanged there.
    // Nothing is lost, since its places are already in `changed`.
    sent.Version = strokes.Version();
    return true;
}

void CanvasLayer::Send(const Widget& panel, glm::ivec2 screen, std::vector<Vec4>& changed) {
    const size_t MOST_REPLACED = 32;  // beyond that, one large upload is cheaper than many small ones
    // With the same painting and screen size the buffer still holds, and only the content of
    // textures can have changed.
    if (panel.PaintedAt() == _paintedAt && screen == _screen)
        return FollowTextures(changed);
    _paintedAt = panel.PaintedAt();
    _list.clear();
    panel.ListStrokes(_list);
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    // The new size is stored here because Split, in both ways of sending, reads _screen. Another
    // size or number of strokes rules out replacing.
    bool fits = std::exchange(_screen, screen) == screen && _list.size() == _sent.size();
    for (size_t i = 0, replaced = 0; fits && i < _list.size(); i++)
        if (_list[i]->Version() != _sent[i].Version)
            fits = ++replaced <= MOST_REPLACED && Replace(_sent[i], *_list[i], changed);
    if (!fits)
        SendAll(changed);
    // Comes after both ways of sending, as SendAll may have made new calls.
    FollowTextures(changed);
}

void CanvasLayer::AddPlaces(std::vector<Vec4>& places) const {
    for (const Run& run : _runs)
        places.push_back(run.Place());
}

std::vector<CanvasLayer::Call> CanvasLayer::CallsAt(Vec4 place) const {
    std::vector<Call> calls = _calls;
    // A count of 0 marks a call that no run has claimed yet; those left so are erased at the end,
    // and the rest keep their drawing order.
    for (Call& call : calls)
        call.Count = 0;
    for (const Run& run : _runs) {
        if (run.From.x >= place.z || run.From.y >= place.w || run.To.x <= place.x || run.To.y <= place.y)
            continue;
        Call& call = calls[run.Call];
        const size_t begin = _calls[run.Call].First + run.At, end = begin + run.Room;
        if (!call.Count)
            call.First = begin;
        // Reaches from the first run that touches the place to the latest one, with those between
        // them: if runs at 0 to 4 and 10 to 12 touch it, quads 0 to 12 are drawn.
        call.Count = end - call.First;  // runs of a call follow one another
    }
    std::erase_if(calls, [](const Call& call) { return !call.Count; });
    return calls;
}
