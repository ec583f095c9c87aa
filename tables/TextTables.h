#pragma once
#include "tables/Table.h"

/// Texts by key, one column a language. Further languages are further columns. Every cell is given as it
/// stands.
class TextTable : public AnyTable {
public:
    using AnyTable::AnyTable;
    size_t size() const override { return mCells.size() / std::max<size_t>(1, mLanguages.size()); }

    /// Nothing when there is no such key or language ("CN", "EN"). An empty text is a text.
    std::optional<std::string_view> find(std::string_view key, std::string_view language) const;
    /// The keys, in the order of the file.
    const std::vector<std::string_view>& keys() const { return mKeys.keys(); }

    void read(std::string csv, const std::string& file) override;
    void copy(const AnyTable& same) override { *this = static_cast<const TextTable&>(same); }

private:
    std::shared_ptr<CsvReader> mReader; ///< owns what all views show
    std::vector<std::string> mLanguages;
    std::vector<std::string_view> mCells; ///< row by row, one a language
    KeyIndex<std::string_view> mKeys;
};

struct TextTables {
    TextTable LangHintCsv{"LangHintCsv"};
    TextTable LangEquipCsv{"LangEquipCsv"};
    TextTable LangTowerCsv{"LangTowerCsv"};
    TextTable LangMonsterCsv{"LangMonsterCsv"};
    TextTable LangAchievementCsv{"LangAchievementCsv"};
    TextTable LangTaskCsv{"LangTaskCsv"};
    TextTable LangMaterialCsv{"LangMaterialCsv"};
    TextTable LangOtherCsv{"LangOtherCsv"};
};
