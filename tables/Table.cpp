/*
 * Enters new tables in the set being built in their thread, if any; missing rows throw.
 */
#include "tables/Table.h"

AnyTable::AnyTable(const char* name) : mName(name) {
    if (TableSet::open) TableSet::open->mAll.push_back(this);
}

void AnyTable::noRow(const std::string& key) const {
    throw std::out_of_range(text(mName, " has no row \"", key, "\""));
}
