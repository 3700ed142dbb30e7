using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;

namespace Corvane.Game.Gangs.Party;

/// <summary>A place in the gang's photograph. An empty one is a chalk outline.</summary>
public sealed class PartySlot : Component
{
    internal const string Photo = "photo-";

    private const float StepIn = 0.2f, FromBelow = 90f;

    public Image? characterImage;
    public SceneObject? emptySlotVisual;
    public SceneObject? emptyText;
    public SceneObject? tag;
    public Label? nameText;
    public Label? worthText;

    /// <summary>The strip that says how rare he is.</summary>
    public Image? tierBG;

    [NotAuthored] public CharacterBaseStats? Character { get; private set; }

    /// <param name="note">The text that stands there instead of what he is worth in a fight.</param>
    /// <param name="isOpen">Whether the player can do anything about it.</param>
    public void Show(CharacterBaseStats? who, bool stepsIn, string? note, bool isOpen)
    {
        Character = who;
        characterImage?.Object.SetActive(who != null);
        tag?.SetActive(who != null);
        emptySlotVisual?.SetActive(who == null);
        emptyText?.SetActive(who == null);
        Get<Button>()!.Interactable = isOpen;
        if (who == null || characterImage == null)
        {
            return;
        }

        characterImage.PictureName = Photo + who.characterSprite;
        nameText?.Text = who.characterName;
        worthText?.Text = note != null ? Host.Texts.Get(note) : AllyButton.WorthOf(who);
        tierBG?.Color = AllyButton.ColorOf(who.characterTier);
        if (stepsIn)
        {
            Rectangle figure = characterImage.Rectangle;
            Vector2 place = figure.Offset;
            figure.Offset = place - new Vector2(0f, FromBelow);
            figure.SlideTo(place, StepIn);
        }
    }
}
