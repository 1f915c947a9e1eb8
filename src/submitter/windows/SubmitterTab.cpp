#include "submitter/windows/SubmitterTab.h"

#include "core/GlobalModule.h"
#include "core/windows/GlobalModule.h"
#include "core/windows/modRankora.h"
#include "keywords/windows/Keywords.h"
#include "controls/Layouts.h"
#include "submitter/SubmitterTexts.h"
#include "controls/TextBox.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

std::optional<SubmitterProblem> SubmitterProblem::Of(const std::optional<SiteTextsCheck::Finding> &finding,
                                                     const Keywords *control)
{
    if (!finding)
        return std::nullopt;
    QWidget *const boxes[] = {control->KeywordsControl(), control->WebSiteTitleControl(),
                              control->DescriptionControl()};
    return SubmitterProblem{finding->Message, boxes[int(finding->Where)]};
}

QComboBox *SubmitterTab::AddChoice(const QString &name, SiteDefinition::Name list, Field<QString> field)
{
    auto *box = Named(new QComboBox, name);
    box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    modRankora::PopulateList(box, SiteDefinition().Text(list), u","_s);
    GlobalModule::FitComboDropDownWidth(box);
    connect(box, &QComboBox::currentIndexChanged, this, &SubmitterTab::Changed);
    Bind({[=](const SubmitterMission &mission) { box->setCurrentIndex(box->findText(mission.*field)); },
          [=](SubmitterMission &mission) {
              if (box->currentIndex() >= 0)
                  mission.*field = box->currentText();
          }});
    return box;
}

void SubmitterTab::AddNoSitesNotice(QVBoxLayout *layout)
{
    auto *cmdGuided = Named(new QPushButton(u"Go to &Guided Submissions"_s), u"cmdGuided"_s);
    AddGroup(layout, u"fraNoSites"_s, SubmitterTexts::NoSitesTitle())
        ->addLayout(BoxRow(Paragraph(SubmitterTexts::NoSites()), {cmdGuided}));
    connect(cmdGuided, &QPushButton::clicked, this, &SubmitterTab::GuidedWanted);
}

void SubmitterTab::ShowNeed(QLabel *label, bool needed, const QString &explanation)
{
    QFont font = label->font();
    font.setBold(!needed);
    label->setFont(font);
    label->setTextFormat(Qt::PlainText);
    label->setText(needed ? explanation : u"<Not Required for the Selected Engines>"_s);
}
