#include "engines/windows/EngineList.h"

#include "controls/Layouts.h"
#include "controls/TabControl.h"
#include "controls/TreeList.h"
#include "core/EngineDefinition.h"
#include "core/windows/modRankora.h"
#include "engines/windows/EngineInfoPanel.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

EngineList::EngineList(QWidget *parent)
    : QWidget(parent)
    , lblCaption(Named(new QLabel, u"lblCaption"_s))
    , picTab(Named(new TabControl, u"picTab"_s))
    , cboRegions(Named(new QComboBox, u"cboRegions"_s))
    , m_panes{BuildPane(0, GetLocalizedText(431, u"US/Global Engines"_s), nullptr,
                        u"GlobalTreeListCollapsed"_s),
              BuildPane(1, GetLocalizedText(432, u"Regional Engines"_s), cboRegions,
                        u"RegionalTreeListCollapsed"_s)}
    , lblSelectInfo(Named(new QLabel, u"lblSelectInfo"_s))
    , lblAdditionalEngineListInfo(Named(new QLabel, u"lblAdditionalEngineListInfo"_s))
    , cboImportance(Named(new QComboBox, u"cboImportance"_s))
    , cboType(Named(new QComboBox, u"cboType"_s))
    , fraSortBy(Named(new QGroupBox(u"Sort By"_s), u"fraSortBy"_s))
    , m_sortOrders(new QButtonGroup(this))
    , fraSiteInfo(new EngineInfoPanel(m_catalogue))
{
    picTab->setUsesScrollButtons(false); // both captions always show
    auto *trees = new QVBoxLayout;
    trees->addWidget(picTab, 1);
    for (QLabel *label : {lblSelectInfo, lblAdditionalEngineListInfo}) {
        label->setAlignment(Qt::AlignCenter);
        trees->addWidget(label);
    }
    auto *details = new QVBoxLayout;
    details->addWidget(BuildFilters());
    BuildSortOrders();
    details->addWidget(fraSortBy);
    details->addWidget(fraSiteInfo, 1);

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->setRowStretch(1, 1);
    layout->addWidget(lblCaption, 0, 0, 1, 2);
    layout->addLayout(trees, 1, 0);
    layout->addLayout(details, 1, 1);
    layout->setColumnStretch(0, 1);
    layout->setColumnStretch(1, 1);

    SetCaption(GetLocalizedText(445, u"Select engines:"_s));
    SetAdditionalEngineListInfo({});
    UpdateButtons();
    UpdateSelectInfo();
    FillFilters();
    ConnectControls();
}

EngineList::Pane EngineList::BuildPane(int index, const QString &caption, QWidget *above,
                                       const QString &collapsedKey)
{
    const auto name = [index](const QString &control) { return u"%1(%2)"_s.arg(control).arg(index); };
    const Pane pane{
        Named(new TreeList, name(u"lstEngines"_s)),
        Named(new QPushButton(u"Select &All"_s), name(u"cmdSelectAll"_s), index == 0 ? 24912 : 24906),
        Named(new QPushButton(u"&Deselect All"_s), name(u"cmdSelectNone"_s), index == 0 ? 24911 : 24907),
        Named(new QPushButton(u"&Collapse All"_s), name(u"cmdCollapseOrExpand"_s)), collapsedKey};

    pane.lstEngines->setAccessibleName(caption);
    auto *page = Named(new QWidget, index == 0 ? u"picGlobalTab"_s : u"picRegionalTab"_s);
    auto *layout = new QVBoxLayout(page);
    if (above)
        layout->addWidget(above);
    layout->addWidget(pane.lstEngines, 1);
    layout->addLayout(ButtonRow({pane.cmdSelectAll, pane.cmdSelectNone, pane.cmdCollapseOrExpand}, {}));
    picTab->AddPane(page, caption);
    return pane;
}

QWidget *EngineList::BuildFilters()
{
    auto *frame = Named(new QGroupBox(u"Filter By"_s), u"fraFilterBy"_s);
    auto *layout = new QGridLayout(frame);
    const QMargins margins = layout->contentsMargins();
    layout->setContentsMargins(margins.left(), margins.top(), 0, margins.bottom());
    layout->addWidget(Named(LabelFor(cboImportance, u"Importance:"_s), u"lblImportance"_s), 0, 0);
    layout->addWidget(Named(LabelFor(cboType, u"Type:"_s), u"lblType"_s), 1, 0);
    int row = 0;
    for (QComboBox *box : {cboImportance, cboType}) {
        box->setSizeAdjustPolicy(QComboBox::AdjustToContents);
        layout->addWidget(box, row++, 1);
    }
    layout->setColumnStretch(1, 1);
    return frame;
}

void EngineList::BuildSortOrders()
{
    struct SortOrder {
        EngineCatalogue::Order Order;
        QString Name;
        QString Caption;
    };
    const SortOrder orders[] = {
        {EngineCatalogue::Order::Alphabetical, u"optSortbyAlphabetical"_s, u"Alphabetical"_s},
        {EngineCatalogue::Order::Importance, u"optSortbyImportance"_s, u"Importance"_s},
        {EngineCatalogue::Order::Alexa, u"optSortByAlexa"_s, u"Alexa"_s},
        {EngineCatalogue::Order::LinkPopularity, u"optSortByLinkPopularity"_s, u"Link Popularity"_s},
    };
    auto *layout = new QGridLayout(fraSortBy);
    for (const SortOrder &order : orders) {
        auto *option = Named(new QRadioButton(order.Caption), order.Name);
        m_sortOrders->addButton(option, int(order.Order));
        layout->addWidget(option, int(order.Order) / 2, int(order.Order) % 2);
    }
    layout->setColumnStretch(2, 1);
    layout->setHorizontalSpacing(24);
    m_sortOrders->button(int(EngineCatalogue::Order::Alphabetical))->setChecked(true);
}

void EngineList::FillFilters()
{
    modRankora::PopulateList(cboRegions, EngineDefinition().Text(u"RegionList"), u","_s);
    m_catalogue.Region = EngineRegion();

    cboImportance->addItem(GetLocalizedText(433, u"All Engines"_s), EngineCatalogue::AllImportances);
    cboImportance->addItem(u"Which should I promote to first?"_s, 1);
    cboImportance->addItem(u"2nd Tier"_s, 2);
    cboImportance->addItem(GetLocalizedText(437, u"My Preferred Engines"_s),
                           EngineCatalogue::PreferredEngines);
}

void EngineList::ConnectControls()
{
    ConnectHandler(picTab, &TabControl::TabChanged, this, &EngineList::oTab_TabChanged);
    ConnectHandler(cboRegions, &QComboBox::currentIndexChanged, this, &EngineList::cboRegions_Click);
    ConnectHandler(cboImportance, &QComboBox::currentIndexChanged, this, &EngineList::cboImportance_Click);
    ConnectHandler(cboType, &QComboBox::currentIndexChanged, this, &EngineList::cboType_Click);
    ConnectHandler(m_sortOrders, &QButtonGroup::idToggled, this, [this](int order, bool checked) {
        if (checked)
            optSortBy_Click(order);
    });
    for (const Pane &pane : m_panes) {
        TreeList *tree = pane.lstEngines;
        ConnectHandler(tree, &TreeList::Click, this, [this, tree] { lstEngines_Click(tree); });
        ConnectHandler(tree, &TreeList::GotFocus, this, [this, tree] { ShowEngineInfo(tree); });
        ConnectHandler(tree, &TreeList::Checked, this,
                       [this, tree](int item) { lstEngines_Checked(tree, item); });
        ConnectHandler(tree, &TreeList::ItemExpansionChanged, this,
                       [this, &pane] { lstEngines_ItemExpansionChanged(pane); });
        ConnectHandler(pane.cmdSelectAll, &QPushButton::clicked, this,
                       [this, &pane] { SelectOrDeselectAll(pane, true); });
        ConnectHandler(pane.cmdSelectNone, &QPushButton::clicked, this,
                       [this, &pane] { SelectOrDeselectAll(pane, false); });
        ConnectHandler(pane.cmdCollapseOrExpand, &QPushButton::clicked, this,
                       [this, &pane] { cmdCollapseOrExpand_Click(pane); });
    }
}
