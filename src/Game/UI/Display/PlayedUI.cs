/*
 * Announces a change of the played character with portrait, name and note, then fades away.
 * OnFrame compares the current character's ID with the one last told; a difference refills the
 * texts and sets a countdown. The group's alpha follows that countdown and whatever else holds the
 * screen.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Talk;

namespace Corvane.Game.UI.Display;

/// <summary>Says with a face and a name whom one plays, whenever that is somebody else than before. It waits for talks and banners.</summary>
public sealed class PlayedUI : Component
{
    private const float Stays = 4.5f, FadeSeconds = 0.25f;

    public Portrait? portrait;
    public Label? who;
    public Label? note;

    [Inject] private GameManager _game = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private Talks _talks = null!;

    private Group? _group;
    private UIManager? _display;
    private DayTransitionUI? _banner;
    private string _told = "";
    private float _left;

    protected override void OnWake() => (_group, _display) = (Get<Group>(), GetAbove<UIManager>());

    protected override void OnFrame()
    {
        // Without a game scene or a character the memory is emptied, so the next character counts
        // as the first again.
        if (_game.CurrentScene is not { IsMainMenu: false } || _playerRegistry.PlayerManager?.character is not { } played || _group is not { } group)
        {
            (_told, _left) = ("", 0f);
            return;
        }

        if (played.characterId != _told)
        {
            // Whoever begins or goes on as the hero knows him.
            bool isHero = CharacterBaseStats.IsSame(played, _characters.GetDefaultCharacter());
            // A hero who comes first gets no time; anybody else, or a hero returned to, gets 4.5
            // seconds.
            _left = _told.Length == 0 && isHero ? 0f : Stays;
            _told = played.characterId;
            portrait?.Person = played.hpBarIcon;
            who?.Text = _talks.NameOf(played.characterId).ToUpperInvariant();
            note?.Text = Host.Texts.Get(isHero ? "PLAYED_AGAIN" : "PLAYED_NOW");
        }

        _banner ??= World.Find<DayTransitionUI>();
        bool isShown = _left > 0f && !_game.IsLoading && _notices.Running == null && _banner is not { IsShown: true } && _display is not { IsHudHidden: true };
        // The countdown runs only while shown, so a talk in between uses up none of it. It follows
        // scaled time, the fade unscaled.
        _left -= isShown ? Time.FrameTime : 0f;
        group.Alpha = Maths.Clamp01(group.Alpha + (isShown ? Time.UnscaledFrameTime : -Time.UnscaledFrameTime) / FadeSeconds);
    }
}
