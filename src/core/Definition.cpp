#include "core/Definition.h"

#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"
#include "platform/TextFunctions.h"

template <const auto &Table> QString Definition<Table>::Text(Name item) const
{
    return m_store.GetText(Key(item.Item().Name.toString()), item.Item().Default.toString());
}

template <const auto &Table> bool Definition<Table>::Has(Name item) const
{
    return m_store.HasValue(Key(item.Item().Name.toString()));
}

template <const auto &Table> double Definition<Table>::Number(Name item) const
{
    return TextFunctions::Val(Text(item));
}

template <const auto &Table> int Definition<Table>::WholeNumber(Name item) const
{
    return TextFunctions::ToInt16(Number(item));
}

template <const auto &Table> bool Definition<Table>::Boolean(Name item) const
{
    return CommonProcs::TextToBoolean(Text(item));
}

template class Definition<DefinitionItems::OfEngines>;
template class Definition<DefinitionItems::OfSites>;
