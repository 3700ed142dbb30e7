/*
 * Keeps picture, sound, camera and language choices with a slot; the initial values are a new
 * record's.
 */
namespace Corvane.Game.Save.Records;

public sealed class SaveModule_Settings
{
    public float musicVolume = 1f;
    public float sfxVolume = 1f;
    public int language;
    public bool postProcessing = true;
    public bool ssao = true;
    public int graphic = 2;
    public float renderScale = 0.7f;
    public float cameraSensitivity = 20f;
}
