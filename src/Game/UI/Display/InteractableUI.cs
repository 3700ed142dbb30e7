using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;

namespace Corvane.Game.UI.Display;

/// <summary>The prompt beside the player: the key to press, what it would do, and where or with whom.</summary>
public sealed class InteractableUI : Component
{
    public Label? interactText;
    public string teleportSprite = "door-open";
    public string fightSprite = "hand-fist";
    public string talkSprite = "comment";
    public string interactSprite = "hand-pointer";
    public float popupDuration = 0.2f;
    public EaseKind popupEase = EaseKind.OutBack;

    private Vector3 _baseScale = Vector3.One;

    public void SetInteractText(string text, string entryName, InteractionType type)
    {
        if (interactText == null)
        {
            return;
        }

        string icon = type switch
        {
            InteractionType.TELEPORT => teleportSprite,
            InteractionType.DIALOGUE => talkSprite,
            InteractionType.INTERACT => interactSprite,
            _ => fightSprite,
        };
        string sentence = Host.Texts.Get(entryName, values: [new TextValue("nameText", text)], fallback: text);
        interactText.Text = $"<sprite name=\"Interact\">  <color=#F6C344><sprite name=\"{icon}\"></color>  {sentence}";
    }

    protected override void OnWake() => _baseScale = Transform.LocalScale;

    protected override void OnEnable() => Transform.ScaleTo(_baseScale, popupDuration).From(Vector3.Zero).WithEase(popupEase);

    protected override void OnDisable()
    {
        Transform.KillTweens();
        Transform.LocalScale = _baseScale;
    }
}
