#pragma once
#include "engine/base/Color.h"
#include "engine/base/Curve.h"
#include "engine/base/Ref.h"
#include "engine/base/Task.h"

class Line;
class Unit;
class UnitGroundCircle;
struct CombatGlobalsData;

/// What a unit shows of what goes on around it: its ring, its lines, and the tints of selection, buffs and death. It decides
/// nothing, and shows nothing for which there is no loaded template.
class UnitVisuals {
public:
    explicit UnitVisuals(Unit& unit);

    /// In a battle, once the unit knows its side and size.
    void CreateGroundCircle();
    void ResizeGroundCircle();
    UnitGroundCircle* GroundCircle() const;
    void UpdateGroundCircleRotation();
    void HighlightGroundCircle(bool enable);
    void UpdateThreatVisual(int rank);

    /// While an ability is aimed at it.
    void EnableSelectionFX(bool enable);
    void EnableSquadSelectionFX(bool enable);
    void EnablePreviewLineFx(bool enable);
    void SetPreviewLineData(Vec3 position, const Gradient& gradient);
    /// Flat, and just clear of the ground.
    static void LayLine(Line& line, Vec3 from, Vec3 to, float groundHeight);
    /// Lets a line grow towards whom it attacks now.
    void OnFocusAttackableTargetChanged();
    /// At its feet and of its size, or anywhere. Both go back to their pool by themselves.
    void ShowMark(const AssetReference& effect) const;
    static void ShowMarkAt(const AssetReference& effect, Vec3 position);

    /// What its buffs make of its surface.
    void UpdateMeshFx();
    Color GetDefaultBlowoutColor() const;
    void ShowDeath();
    void ShowResurrection();
    /// One of its template's sounds. Its figure's cues ask for those of their names.
    void PlayAudio(const std::string& audioId) const;
    /// For a unit that is destroyed: its ring goes, and its lines go back to the pool.
    void Clear();

private:
    Task<> AnimateTargetLine();
    void ShowGroundCircle(bool alive);
    void SetBlowoutColor(const Color& color) const;

    Unit& _unit;
    const CombatGlobalsData& _globals;
    Ref<UnitGroundCircle> _groundCircle;
    Ref<Line> _targetLine, _movePreviewDestLine, _movePathLine;
    Routine _animateTargetLine;
    bool _isInSquadSelection = false, _isInUnitSelection = false;
};
