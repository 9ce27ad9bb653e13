/*
 * Turns the Escape key into a click on the foremost reachable button. Each BackKey watches the
 * key, but just the one that Foremost returns answers.
 */
#include "ui/BackKey.h"
#include "engine/base/Time.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Pointer.h"
#include "engine/device/Input.h"

FIELDS(BackKey)

static BackKey* Foremost() {
    Canvas& canvas = Canvas::Screen();
    canvas.LayoutNow();
    BackKey* foremost = nullptr;
    // The last reachable key in the child order wins.
    for (BackKey* key : canvas.Owner().GetAllInChildren<BackKey>())
        if (canvas.CanReach(*key->Owner().Get<Widget>()))
            foremost = key;
    return foremost;
}

void BackKey::OnFrame() {
    static int answeredFrame = -1;  // the button that a press uncovers mustn't take it too
    // Takes the value of the previous frame, since the press that ends writing may already have
    // cleared it in this one. It must run before the return to stay current.
    const bool isForTextField = std::exchange(_wasWriting, Input::IsWriting());
    if (!Input::IsKeyPressed(Key::Escape) || isForTextField || answeredFrame == Time::Frame() || Foremost() != this)
        return;
    answeredFrame = Time::Frame();
    Owner().GetInParents<PointerTarget>()->OnPointerClick({});
}
