/*
 * Switches between the front of the kiosk and its three pages, of which ShowPage keeps one active
 * at a time. Opening pauses the game and starts at the page that Screens holds for the kiosk;
 * closing lets the game go on. That same page decides in LeavePage whether going back means the
 * front or closing the kiosk.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Kiosk;

namespace Corvane.Game.UI.Goods;

/// <summary>Kios Kilat: its front, and behind each window a page of its own. The town waits meanwhile.</summary>
public sealed class ShopUI : Component
{
    public SceneObject? mainPage;
    public SceneObject? skinPage;
    public SceneObject? topUpPage;
    public SceneObject? gachaPage;
    public Button? backBtn;
    public Button? skinBtn;
    public Button? topUpBtn;
    public Button? gachaBtn;

    /// <summary>Those that lead from a page to the front again.</summary>
    public List<Button> pageBackBtns = [];

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private IAPManager _purchases = null!;
    [Inject] private UserInterface _interface = null!;

    public ShopPage CurrentPage { get; private set; }

    public void ShowPage(ShopPage page)
    {
        // Has to be read before CurrentPage changes: it is the button of the page being left,
        // which gets the focus once the front is active again.
        Button? left = CurrentPage switch { ShopPage.Skin => skinBtn, ShopPage.TopUp => topUpBtn, ShopPage.Gacha => gachaBtn, _ => null };
        CurrentPage = page;
        mainPage?.SetActive(page == ShopPage.Main);
        skinPage?.SetActive(page == ShopPage.Skin);
        topUpPage?.SetActive(page == ShopPage.TopUp);
        gachaPage?.SetActive(page == ShopPage.Gacha);
        if (page == ShopPage.Main && _interface.IsFocusSeen)
        {
            left?.Focus();
        }
    }

    protected override void OnWake()
    {
        backBtn?.Clicked.Add(() => _screens.Close(Screens.Kiosk));
        skinBtn?.Clicked.Add(() => ShowPage(ShopPage.Skin));
        topUpBtn?.Clicked.Add(() => ShowPage(ShopPage.TopUp));
        gachaBtn?.Clicked.Add(() => ShowPage(ShopPage.Gacha));
        pageBackBtns.ForEach(button => button.Clicked.Add(LeavePage));
    }

    protected override void OnEnable()
    {
        _game.SetPaused(true);
        // Without anything to top up, the window isn't offered at all.
        topUpBtn?.Object.SetActive(_purchases.AvailableTopUpItems.Any());
        ShowPage(_screens.PageOf<ShopPage>(Screens.Kiosk));
    }

    protected override void OnDisable() => _game.SetPaused(false);

    /// <summary>Whoever came for this page alone has never seen the front.</summary>
    private void LeavePage()
    {
        // Opened at TopUp, back from TopUp closes the kiosk; opened at Main, back from TopUp leads
        // to the front.
        if (CurrentPage == _screens.PageOf<ShopPage>(Screens.Kiosk))
        {
            _screens.Close(Screens.Kiosk);
        }
        else
        {
            ShowPage(ShopPage.Main);
        }
    }
}
