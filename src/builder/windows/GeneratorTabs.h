#pragma once

#include "builder/PageMission.h"
#include "missions/windows/MissionPage.h"

class DomainBox;
class EngineList;
class KeywordBasket;
class QLabel;
class QVBoxLayout;
class TextBox;

// The tabs of the page builder. Each shows its share of a mission and puts it back.

/// For which site the page is, where it goes and who hears of it.
class GeneratorPageTab : public MissionPage<PageMission> {
public:
    GeneratorPageTab();
    void Load(const PageMission &mission) override;
    void Save(PageMission &mission) const override;

    DomainBox *const cboDomain;
    QLineEdit *const txtOutputDirectory;
    QLineEdit *const txtPageName;
    QLineEdit *const txtTemplate;

private:
    void AddFileGroup(QVBoxLayout *layout);
    void cmdSelectTemplate_Click();
};

class GeneratorEngineTab : public MissionPage<PageMission> {
public:
    GeneratorEngineTab();
    void Load(const PageMission &mission) override;
    void Save(PageMission &mission) const override;

    EngineList *const EngineList1;

private:
    void SetEngine(const QString &engine);

    QLabel *lblEngine;
    QString m_engine; ///< a mission may name one that the list does not show
};

class GeneratorKeywordsTab : public MissionPage<PageMission> {
public:
    GeneratorKeywordsTab();
    void Load(const PageMission &mission) override;
    void Save(PageMission &mission) const override;

    KeywordBasket *const KeywordBasket1;
};

/// The texts for the template.
class GeneratorContentTab : public MissionPage<PageMission> {
public:
    GeneratorContentTab();
    void Load(const PageMission &mission) override;
    void Save(PageMission &mission) const override;

    QLineEdit *const txtImageName;

private:
    void cmdSelectImage_Click();

    TextBox *txtDescription;
    TextBox *txtBodyText;
};
