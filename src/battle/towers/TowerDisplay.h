#pragma once
#include "engine/Armature.h"

class TowerHost;
class TowerSkill;

/// Effects on a character that are found again by their tag.
enum EffectTag {
    ATTACK_EFFECT = 100,
    CAN_UPGRADE_MARK,
    SURPRISE_MARK,
    ROAD_SQUARE_EFFECT,
    UPGRADE_EFFECT,
    FEVER_EFFECT,
    CAKE,
    FREEZE_EFFECT,
};

/// What is seen of a character: its figure, the effects of its weapons, and layers for effects in front of it
/// and behind it. The frames of its animations decide when its skills strike.
class TowerDisplay {
public:
    static constexpr Point FEET{0, -26}; ///< from the middle of its cell

    explicit TowerDisplay(TowerHost& host);

    const Ref<Node> front = make<Node>(), back = make<Node>();
    Armature& armature() const { return *mArmature; }

    /// Makes the figure, which builds itself up, in place of the one before.
    void create();

    // --- Animations ------------------------------------------------------------------------------------

    /// "Idle", "Sell", "FocusOn" or "MoveL".
    void play(const std::string& animation);
    void playNormalSkillAnimation();
    void playTriggerSkillAnimation();
    void playTowerSkillAnimation();

    // --- Effects ---------------------------------------------------------------------------------------

    void playBoneEffect(const std::string& bone, const std::string& effect);
    /// The off-hand glows while the trigger skill is due.
    void playTriggerSkillWeaponEffect();
    void endTriggerSkillWeaponEffect();
    /// The effect plays once in front of the character.
    void playEffect(const std::string& effect);
    void setColor(Color color);
    void resetColor();

private:
    void playSkill(const TowerSkill& skill);
    void animationEnded(const std::string& animation);
    void strike(const std::string& event);
    /// While the animation of now still plays.
    void inTurn(std::function<void()> act);

    TowerHost& mHost;
    Ref<Armature> mArmature;
    std::vector<Ref<Armature>> mWeaponEffects;
    bool mGlowing = false;
};
