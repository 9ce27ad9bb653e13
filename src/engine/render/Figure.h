#pragma once
#include "engine/base/Signal.h"
#include "engine/render/Footing.h"
#include "engine/render/Renderer.h"

/// Somebody with arms and legs. Where his object moves, he walks or runs; where it stands, he breathes; and he plays the motions
/// of his stance. His face shows what he is told.
class Figure : public Renderer {
    OBJECT(Figure, Renderer)
public:
    void SetModel(std::shared_ptr<const WorldModel> model) { _model = std::move(model); }
    const std::shared_ptr<const WorldModel>& Model() const { return _model; }

    /// From its beginning, or from a share of its length. False when his stance knows no such motion.
    bool Play(std::string_view motion, float from = 0);
    void StopMotion();
    bool Knows(std::string_view motion) const;
    /// The motion that he plays or holds, or nothing.
    const Motion* Playing() const { return _motion; }
    /// 0 to 1; a motion that holds its last pose stays at 1.
    float PlayedShare() const { return _motion ? std::min(_played / _motion->Length, 1.f) : 0; }

    /// Of his motions, and "step" whenever a foot comes down.
    Signal<const std::string&> OnCue;
    /// By itself: one that holds or loops never does.
    Signal<> OnMotionEnded;

    /// His features glide there.
    void SetFace(const Face& face) { _wantedFace = face; }
    const Face& ShownFace() const { return _face; }

    float MotionSpeed = 1, IdleSpeed = 1;
    bool TakesSteps = true;  // or he slides when he is moved
    /// After a jump to another place: feet and cape don't follow.
    void Teleported() { _placed = false; }
    /// He stays like this: "Walk 0.25", "BasicWeaponAttack 0.5". For pictures.
    void SetStill(std::string_view motion, float share);

    /// `object`, a child of his, moves with that bone from now on; `place` is where it hangs there.
    void Carry(Object& object, int bone, const Mat4& place);
    const Rig::BoneArray& Bones() const { return _bones; }
    /// Where something that he carries, or a part of it, is while he stands at rest: whoever asks gets the same answer in any
    /// pose.
    Vec3 RestingPlaceOf(const Object& thing) const;

    Bounds WorldBounds() const override;
    void Draw(WorldPicture& picture) override;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnCloned(const Component& from) override;

private:
    /// Answers whether a foot came down.
    bool Walk(float seconds);
    Timing::Step AdvanceMotion(float seconds);
    Pose Choose() const;
    void ApplyPose(float seconds);
    void StartFade();

    struct Hold {
        int Bone;
        Mat4 Place;
    };
    std::vector<Ref<Object>> _carried;
    std::vector<Hold> _holds;  // one for each of them

    std::shared_ptr<const WorldModel> _model;
    const Motion* _motion = nullptr;
    const Gait* _gait = nullptr;
    float _played = 0, _idle = 0, _cycles = 0, _walking = 0, _fade = 1;
    bool _placed = false, _begun = false, _isStill = false;
    Vec3 _last{};
    Pose _pose, _fadeFrom;
    Face _face, _wantedFace;
    Footing _footing;
    Rig::BoneArray _bones;
};
