#pragma once
#include "art/Description.h"

struct Place {
    double x = 0, y = 0;
};

/// What the rules know of an animation.
struct Animation {
    std::string name;
    std::string kind; ///< what the figure's description calls it
    double seconds = 1;
    bool loop = false;
    std::vector<std::pair<std::string, double>> events; ///< names, and shares of the length
};

/// What the rules know of a figure: art/timing.txt and the tables, for one figure or a family.
struct Timing {
    std::vector<Animation> animations;
    std::map<std::string, Place> places; ///< of bones, from the origin
    double width = 0, height = 0;        ///< of the body; 0: as large as the picture
    bool centred = false;                ///< the origin is in the middle, not at the feet
};

/// The timings of all figures, and where their files belong.
class Timings {
public:
    explicit Timings(const std::filesystem::path& root);

    /// A figure's own lines go in place of the family's line "...", or over a line of the same name.
    Timing of(const std::vector<std::string>& families, const std::string& figure) const;
    /// Path of the armature file without ending; "" when no table names the figure.
    const std::string& file(const std::string& figure) const;

private:
    /// What a line says, for this figure.
    std::vector<Animation> animations(const Line& line, const std::string& figure) const;

    std::map<std::string, std::vector<Line>> mLines;
    std::map<std::string, std::string> mFiles;
    std::map<std::string, double> mAttackSeconds;
    std::map<std::string, double> mMostHeights; ///< of monsters
    std::map<std::string, Animation> mEffects;  ///< how effects play that have no lines of their own
    /// What the skills of a monster's rows call its animations: column of the skill table, name.
    std::map<std::string, std::vector<std::pair<std::string, std::string>>> mSkillAnimations;
};
