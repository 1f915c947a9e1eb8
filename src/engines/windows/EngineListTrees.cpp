#include "engines/windows/EngineList.h"

#include "controls/TabControl.h"
#include "controls/TreeList.h"
#include "core/GlobalModule.h"
#include "engines/windows/EngineInfoPanel.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/Questions.h"

#include <QComboBox>
#include <QPainter>
#include <QPainterPath>
#include <QPushButton>

#include <cmath>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
QString ExpandOrCollapse(bool isExpanded)
{
    return isExpanded ? GetLocalizedText(425, u"&Collapse All"_s) : GetLocalizedText(424, u"&Expand All"_s);
}
} // namespace

/// Stands before the engines that a submission site feeds, and beside the text that explains it.
QIcon EngineList::SubItemStar()
{
    static const QIcon star = [] {
        constexpr int Size = 64;
        constexpr int Corners = 10;
        QPainterPath path;
        for (int i = 0; i < Corners; ++i) {
            const double radius = i % 2 == 0 ? Size * 0.46 : Size * 0.2;
            const double angle = 2 * M_PI * i / Corners;
            const QPointF corner(Size / 2.0 + radius * std::sin(angle),
                                 Size / 2.0 - radius * std::cos(angle));
            i == 0 ? path.moveTo(corner) : path.lineTo(corner);
        }
        path.closeSubpath();
        QPixmap picture(Size, Size);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.fillPath(path, QColor(0xe6, 0xa5, 0x00));
        return QIcon(picture);
    }();
    return star;
}

void EngineList::BuildGlobalTree()
{
    FillTree(m_panes.front(), m_catalogue.GlobalEngines());
}

void EngineList::BuildRegionalTree()
{
    FillTree(m_panes.back(), m_catalogue.RegionalEngines());
}

void EngineList::FillTree(const Pane &pane, const QList<EngineCatalogue::Engine> &engines)
{
    TreeList *tree = pane.lstEngines;
    const bool expanded = !GlobalModule::UserStore.GetValue(pane.CollapsedKey, false).toBool();
    tree->SetEnableRedraw(false);
    tree->Clear();
    if (m_showGenericEngine && m_catalogue.Count() > 0) {
        const QString generic = GenericEngineName();
        tree->AddItem({.Description = generic, .Position = 0, .ItemKey = generic, .CheckboxItem = true});
    }
    for (const EngineCatalogue::Engine &engine : engines) {
        const QString name = engine->EngineName();
        tree->AddItem({.Description = name,
                       .Position = tree->model()->rowCount(),
                       .ItemKey = name,
                       .CheckboxItem = true,
                       .Checked = (engine->flags & CEngineInfo::Checked) != 0,
                       .Expanded = expanded});
        if (!ShowSubmittingIncludes())
            continue;
        for (int i = 1; i <= engine->SubmissionEngineListCount(); ++i) {
            const QString fed = engine->SubmissionEngineList(i);
            tree->AddItem({.Description = fed, .ParentKey = name, .ItemIcon = SubItemStar()});
        }
    }
    tree->SetEnableRedraw(true);
    ShowExpansion(pane);
    UpdateSelectInfo();
}

void EngineList::RefreshLists()
{
    if (!m_catalogue.IsLoaded())
        return;
    BuildGlobalTree();
    BuildRegionalTree();
    SettleCurrentRows();
    PromptDeselectHiddenEngines();
}

/// A host that gives the list the focus means its engines.
void EngineList::focusInEvent(QFocusEvent *)
{
    ShownTree()->setFocus();
}

/// A tree has no height to scroll in before it is shown.
void EngineList::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    if (!m_wasShown)
        for (const Pane &pane : m_panes)
            pane.lstEngines->SetTopIndex(pane.lstEngines->CurrentIndex());
    m_wasShown = true;
}

void EngineList::SettleCurrentRows()
{
    if (!m_autoSelectFirstItem)
        for (const Pane &pane : m_panes)
            pane.lstEngines->SetCurrentIndex(-1);
    else if (ShownTree()->CurrentIndex() >= 0)
        ShowEngineInfo(ShownTree());
}

void EngineList::PromptDeselectHiddenEngines()
{
    const QList<EngineCatalogue::Engine> hidden = m_catalogue.HiddenSelection();
    if (m_dontPromptForFilteredEngines || hidden.isEmpty()
        || !Questions::Confirm(GetLocalizedText(438,
                                                u"Do you wish to de-select the engines not appearing in the "
                                                "newly selected filtered list?"_s),
                               AppInfo::ProductName()))
        return;
    for (const EngineCatalogue::Engine &engine : hidden)
        engine->SetFlag(CEngineInfo::Checked, false);
    UpdateSelectInfo();
}

void EngineList::ShowEngineInfo(TreeList *tree)
{
    const QString engine = tree->Text(); // sets ChildEngineName
    fraSiteInfo->ShowEngineInfo(engine, tree->ChildEngineName());
}

void EngineList::cboImportance_Click()
{
    m_catalogue.Importance = EngineImportance();
    RefreshLists();
    if (m_catalogue.IsLoaded() && EngineImportance() == EngineCatalogue::PreferredEngines
        && EngineType() == EngineCatalogue::AllTypes && m_panes.front().lstEngines->Count() == 0
        && m_panes.back().lstEngines->Count() == 0)
        Questions::Tell(429,
                        u"There have been no engines marked for inclusion in your 'preferred' "
                        "list.\\r\\nCheck the 'Add to my preferred list' checkbox to build a customized "
                        "list of engines from which to choose."_s,
                        430, u"Preferred List"_s);
    emit StateChanged();
}

void EngineList::cboType_Click()
{
    m_catalogue.Type = EngineType();
    RefreshLists();
    emit StateChanged();
}

void EngineList::cboRegions_Click()
{
    m_catalogue.Region = EngineRegion();
    if (m_catalogue.IsLoaded()) {
        BuildRegionalTree();
        SettleCurrentRows();
    }
    emit StateChanged();
    PromptDeselectHiddenEngines();
}

void EngineList::optSortBy_Click(int order)
{
    m_catalogue.SortedBy = EngineCatalogue::Order(order);
    RefreshLists();
    emit StateChanged();
}

void EngineList::cmdCollapseOrExpand_Click(const Pane &pane)
{
    const bool expand = pane.lstEngines->ListExpansionState() != TreeListItems::AllExpanded;
    if (expand)
        pane.lstEngines->ExpandAll();
    else
        pane.lstEngines->CollapseAll();
    lstEngines_ItemExpansionChanged(pane);
}

void EngineList::lstEngines_ItemExpansionChanged(const Pane &pane)
{
    ShowExpansion(pane);
    GlobalModule::UserStore.SetValue(
        pane.CollapsedKey, pane.lstEngines->ListExpansionState() == TreeListItems::AllCollapsed, true);
}

void EngineList::ShowExpansion(const Pane &pane)
{
    pane.cmdCollapseOrExpand->setText(
        ExpandOrCollapse(pane.lstEngines->ListExpansionState() == TreeListItems::AllExpanded));
}

void EngineList::lstEngines_Click(TreeList *tree)
{
    if (tree->CurrentIndex() < 0)
        return; // no row is current any more: the properties stay
    if (tree == ShownTree())
        ShowEngineInfo(tree);
    emit Click();
}

void EngineList::oTab_TabChanged(int tab)
{
    TreeList *tree = m_panes.at(tab - 1).lstEngines;
    if (m_autoSelectFirstItem && tree->CurrentIndex() < 0 && tree->Count() > 0) {
        const QSignalBlocker quiet(tree); // told below
        tree->SetCurrentIndex(0);
    }
    lstEngines_Click(tree);
    if (tree->isVisible())
        tree->setFocus();
    ShowEngineInfo(tree);
    if (!m_hostChangesTab)
        emit StateChanged();
}
