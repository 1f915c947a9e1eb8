#include "submitter/windows/SubmitterTab.h"

#include "controls/TextBox.h"
#include "core/GlobalModule.h"
#include "core/windows/GlobalModule.h"
#include "core/windows/modRankora.h"
#include "keywords/windows/Keywords.h"
#include "platform/TextFunctions.h"
#include "platform/windows/Localisation.h"
#include "controls/Layouts.h"
#include "submitter/SubmitterTexts.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
QLineEdit *Narrow(QLineEdit *box)
{
    box->setFixedWidth(box->fontMetrics().horizontalAdvance(u"0000000"_s));
    return box;
}
} // namespace

std::optional<SubmitterProblem> SubmitterProblem::Of(const std::optional<SiteTextsCheck::Finding> &finding,
                                                     const Keywords *control)
{
    if (!finding)
        return std::nullopt;
    QWidget *const boxes[] = {control->KeywordsControl(), control->WebSiteTitleControl(),
                              control->DescriptionControl()};
    return SubmitterProblem{finding->Message, boxes[int(finding->Where)]};
}

void SubmitterTab::Load(const SubmitterMission &mission)
{
    for (const Binding &binding : std::as_const(m_bindings))
        binding.Load(mission);
}

void SubmitterTab::Save(SubmitterMission &mission) const
{
    for (const Binding &binding : m_bindings)
        binding.Save(mission);
}

QLineEdit *SubmitterTab::TextLine(const QString &name, Field<QString> field)
{
    auto *box = Named(new QLineEdit, name);
    connect(box, &QLineEdit::textChanged, this, &SubmitterTab::Changed);
    m_bindings += {[=](const SubmitterMission &mission) { box->setText(mission.*field); },
                   [=](SubmitterMission &mission) { mission.*field = box->text().trimmed(); }};
    return box;
}

QLineEdit *SubmitterTab::NumberLine(const QString &name, Field<int> field)
{
    auto *box = Named(new QLineEdit, name);
    connect(box, &QLineEdit::textChanged, this, &SubmitterTab::Changed);
    // A larger number would make the mission file unreadable.
    const auto number = [box] {
        return TextFunctions::ToInt16(qBound<double>(INT16_MIN, TextFunctions::Val(box->text()), INT16_MAX));
    };
    m_bindings += {[=](const SubmitterMission &mission) { box->setText(QString::number(mission.*field)); },
                   [=](SubmitterMission &mission) { mission.*field = number(); }};
    return Narrow(box);
}

QLineEdit *SubmitterTab::NumberLine(const QString &name, Field<QString> field)
{
    return Narrow(TextLine(name, field));
}

QCheckBox *SubmitterTab::CheckBox(const QString &name, const QString &caption, Field<bool> field)
{
    auto *box = Named(new QCheckBox(caption), name);
    connect(box, &QCheckBox::toggled, this, &SubmitterTab::Changed);
    m_bindings += {[=](const SubmitterMission &mission) { box->setChecked(mission.*field); },
                   [=](SubmitterMission &mission) { mission.*field = box->isChecked(); }};
    return box;
}

QComboBox *SubmitterTab::Choice(const QString &name, const QString &listKey, Field<QString> field)
{
    auto *box = Named(new QComboBox, name);
    box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    modRankora::PopulateList(box, GlobalModule::SubmitterEngineStore.GetText(listKey), u","_s);
    GlobalModule::FitComboDropDownWidth(box);
    connect(box, &QComboBox::currentIndexChanged, this, &SubmitterTab::Changed);
    m_bindings +=
        {[=](const SubmitterMission &mission) { box->setCurrentIndex(box->findText(mission.*field)); },
         [=](SubmitterMission &mission) {
             if (box->currentIndex() >= 0)
                 mission.*field = box->currentText();
         }};
    return box;
}

void SubmitterTab::DependOn(QCheckBox *box, const QList<QWidget *> &controls)
{
    for (QWidget *control : controls) {
        control->setEnabled(box->isChecked());
        connect(box, &QCheckBox::toggled, control, &QWidget::setEnabled);
    }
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
