#include "src/account/LordRecord.h"

std::array<Growth, 6> LordRecord::getProp() const {
    const CorpsRow& row = csv();
    return {row.Hit, row.Crit, row.MDefence, row.PDefence, row.Hp, row.attack()};
}

int LordRecord::getRadar(size_t stat, double amount) const {
    using Chart = RadarChartRow;
    static constexpr std::array COLUMNS{&Chart::AntiCritLevel, &Chart::CritLevel, &Chart::MDefenceLevel,
                                        &Chart::PDefenceLevel, &Chart::HpLevel,   &Chart::Attack};
    const bool magic = stat == 5 && csv().AtkType == AttackType::Magic;
    return radarValue(magic ? &Chart::MAttack : COLUMNS.at(stat), amount);
}

std::vector<LordRecord> readLords(const Json& list) {
    std::vector<LordRecord> lords;
    for (const Json& lord : list)
        if (const auto number = lord.at("lord_no").get<std::string>(); tables().TowerCsv.find(number))
            lords.push_back(read<LordRecord>(lord));
        else
            logLine("unknown lord", number);
    return lords;
}
