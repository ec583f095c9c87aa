#pragma once
#include "src/battle/Target.h"

/// Keeps what is done to it.
struct Dummy : Target {
    Hit hit{};
    Struck answer{Struck::Alive};
    std::vector<StatusKind> statuses{};

    bool alive() const override { return true; }
    MapPoint getPosition() const override { return {300, 740}; }
    Rect getRect() const override { return {280, 720, 40, 40}; }
    Struck beAttacked(const Hit& given) override {
        hit = given;
        return answer;
    }
    Struck beAttackByHurt(Attacker*, AttackKind, double, const std::string&) override { return answer; }
    bool takesBuff(const TowerBuffRow& buff, AttackKind, const Attacker&) const override {
        return !buff.helps();
    }
    void propertyChange(const Status& status, AttackKind) override { statuses.push_back(status.kind); }
    bool buffExist(StatusKind kind) const override {
        return std::ranges::find(statuses, kind) != statuses.end();
    }
};
